import { useFocusEffect } from 'expo-router'
import { useCallback, useEffect, useState } from 'react'
import { useStore } from 'zustand'
import { useLocalLLM } from '../../models/localLLM'
import { onOwnerChange } from '../../session/ownerScope'
import { useMicrophoneReturn } from '../useMicrophoneReturn'
import { createConversation } from './conversation'

/** The phases in which the phone model is in use; "ready" alone would flicker while it writes. */
const MODEL_AT_HAND = ['ready', 'loading', 'generating']

/** A hands-free conversation. It stops when another screen comes over its own. */
export function useConverse() {
  const [{ store, start, stop, cut, reset }] = useState(createConversation)
  const { phase, active } = useLocalLLM()
  useFocusEffect(useCallback(() => stop, [stop]))
  useEffect(() => onOwnerChange(reset), [reset])
  const state = useStore(store)
  useMicrophoneReturn(state.note === 'permission', () => store.setState({ note: null }))
  return { ...state, localReady: active && MODEL_AT_HAND.includes(phase), start, stop, cut }
}
