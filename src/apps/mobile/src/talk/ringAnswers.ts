import type { ClientFrame, HubFrame } from '@corvane/core/talk/frames'

export type RingAnswer = Extract<ClientFrame, { callId: string }>

/** How the person has answered who rings. A hub that has not heard it rings again over the next socket. */
export function createRingAnswers() {
  let answers = new Map<string, { answer: RingAnswer; isSent: boolean }>()
  return {
    /** Call it with what is sent over the socket that is open. */
    add(answer: RingAnswer) {
      answers.set(answer.callId, { answer, isSent: true })
    },

    /** Nobody knows what the last socket still delivered. */
    reopen() {
      answers = new Map(Array.from(answers, ([id, { answer }]) => [id, { answer, isSent: false }]))
    },

    /** Whether a frame is a ring that has been answered. The answer is sent again where this socket has not had it. */
    isAnswered(frame: HubFrame, send: (answer: RingAnswer) => void): boolean {
      if (frame.type === 'ended') answers.delete(frame.callId)
      const known = frame.type === 'incoming' && answers.get(frame.call.callId)
      if (!known) return false
      if (!known.isSent) send(known.answer)
      known.isSent = true
      return true
    },

    clear: () => answers.clear(),
  }
}
