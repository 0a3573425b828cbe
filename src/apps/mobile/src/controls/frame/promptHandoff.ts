import { useEffect, useEffectEvent, useRef } from 'react'

/** A prompt that another screen gives the home chat to send. */
interface PromptHandoff {
  kind: 'typed' | 'voice'
  text: string
  at: number
}

/** How long a handed prompt may be on its way. */
export const HANDOFF_TTL_MS = 15_000

let handed: PromptHandoff | null = null

/**
 * Hands the home chat a prompt; then open it with the same text in its route. The route alone sends nothing,
 * because a link from outside the app can carry any text.
 */
export function handPrompt(kind: PromptHandoff['kind'], text: string, at = Date.now()): void {
  handed = { kind, text, at }
}

/** Takes the handed prompt if it is this one; true while it is fresh enough to be sent. */
export function claimPrompt(kind: PromptHandoff['kind'], text: string, at = Date.now()): boolean {
  if (handed?.kind !== kind || handed.text !== text) return false
  const age = at - handed.at
  handed = null
  return age <= HANDOFF_TTL_MS
}

/** A draft with a text added, unless it is in there already. */
export function draftWith(draft: string, text: string): string {
  const before = draft.trim()
  const added = text.trim()
  if (!added || before.includes(added)) return draft
  return before ? `${before} ${added}` : added
}

interface PromptParams {
  /** The route's typed and spoken prompts. */
  q?: string | string[]
  ask?: string | string[]
  send(text: string): void
  sendVoice(text: string): void
  /** Puts a text into the composer, for the person to send. */
  fill(text: string): void
  /** Empties a parameter of the route. */
  clear(name: 'q' | 'ask'): void
}

/** Takes the prompts that come to the home chat with its route. */
export function usePromptParams({ q, ask, send, sendVoice, fill, clear }: PromptParams): void {
  usePromptParam(q, (text) => {
    clear('q')
    if (claimPrompt('typed', text)) send(text)
    else fill(text)
  })
  usePromptParam(ask, (text) => {
    clear('ask')
    if (claimPrompt('voice', text)) sendVoice(text)
    else fill(text)
  })
}

/** Acts once on each value, and on the same one again only after the parameter was empty. */
function usePromptParam(value: string | string[] | undefined, take: (text: string) => void): void {
  const text = value ? String(value) : ''
  const last = useRef('')
  const onText = useEffectEvent(take)
  useEffect(() => {
    if (last.current === text) return
    last.current = text
    if (text) onText(text)
  }, [text])
}
