import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import { useSessionStore } from '../../session/sessionStore'
import { useTalk } from '../talkStore'

const HIGHLIGHT_MS = 2500

/** Stands for the screen that came into focus last. */
let latest: object | null = null

/** Keeps a conversation the open one while its screen has the focus, and ends the highlight of a found message. */
export function useOpenConversation(id: string): void {
  const isFocused = useIsFocused()
  const token = useSessionStore((session) => session.token)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another token begins with a blank store
  useEffect(() => {
    if (!isFocused || !id) return
    const own = {}
    latest = own
    useTalk.getState().openConversation(id)
    return () => {
      // The screen that comes over this one may have opened its conversation already, even the same one.
      const { openId, closeConversation } = useTalk.getState()
      if (latest === own && openId === id) closeConversation()
    }
  }, [isFocused, id, token])

  const flash = useTalk((talk) => talk.flash)
  useEffect(() => {
    if (!flash || !isFocused) return
    const timer = setTimeout(useTalk.getState().clearFlash, HIGHLIGHT_MS)
    return () => clearTimeout(timer)
  }, [flash, isFocused])
}
