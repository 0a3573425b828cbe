/*
 * Reports the installed phone models, with their sizes where known, on sign-in and whenever the
 * installed list changes; it draws nothing.
 */
import { useEffect } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { localModels } from '../models/catalogue'
import { useLocalLLM } from '../models/localLLM'
import { useSessionStore } from '../session/sessionStore'
import { reportInventory } from './inventory'

/**
 * A model that the catalogue lacks, or lists without a size, is reported by id alone.
 */
function entryOf(id: string) {
  const bytes = localModels().find((model) => model.id === id)?.bytes
  return bytes ? { id, bytes } : { id }
}

/** Keeps the inventory's list of phone models up to date while somebody is signed in. */
export function InventorySync() {
  const isSignedIn = useSessionStore(({ status }) => status === 'signedIn')
  // The shallow comparison keeps the same array while its elements are unchanged, so unrelated
  // store updates do not repeat the report.
  const installed = useLocalLLM(useShallow((state) => state.installed))
  useEffect(() => {
    if (isSignedIn) reportInventory({ localModels: installed.map(entryOf) })
  }, [isSignedIn, installed])
  return null
}
