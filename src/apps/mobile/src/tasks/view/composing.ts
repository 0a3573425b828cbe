/** What the composer's button does now. With "busy", work runs and only a stop is possible. */
export type ComposerAction = 'send' | 'sending' | 'stop' | 'stopping' | 'busy'

export function composerAction(work: {
  runId: string | null
  stopping: boolean
  sending: boolean
}): ComposerAction {
  if (work.runId) return work.stopping ? 'stopping' : 'stop'
  return work.sending ? 'sending' : 'send'
}

export type StopStep = 'press' | 'confirm' | 'keep' | 'ended'

/** Stopping takes two steps: a press asks, and only the answer to that question fires. */
export const stopStep = (asking: boolean, step: StopStep) => ({
  asking: step === 'press',
  fire: step === 'confirm' && asking,
})

/** The draft once `sent` has gone out: what was typed meanwhile stays. */
export function draftAfter(sent: string, draft: string): string {
  const words = draft.trimStart()
  return words.startsWith(sent) ? words.slice(sent.length).trimStart() : draft
}
