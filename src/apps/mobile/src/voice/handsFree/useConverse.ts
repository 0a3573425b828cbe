import { useEffect, useState } from 'react'
import { useStore } from 'zustand'
import { useLocalLLM } from '../../models/localLLM'
import { onOwnerChange } from '../../session/ownerScope'
import { createConversation } from './conversation'

/** A model that is writing is still there. */
const MODEL_AT_HAND = ['ready', 'loading', 'generating']

/** A hands-free conversation that lives as long as the screen, and as long as the same person is signed in. */
export function useConverse() {
  const [{ store, start, stop, cut, reset }] = useState(createConversation)
  const { phase, active } = useLocalLLM()
  useEffect(() => stop, [stop])
  useEffect(() => onOwnerChange(reset), [reset])
  return { ...useStore(store), localReady: active && MODEL_AT_HAND.includes(phase), start, stop, cut }
}
