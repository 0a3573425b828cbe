/** What the system says about one permission. The status is "undetermined" while it has never asked. */
export interface PermissionAnswer {
  granted: boolean
  status: string
  canAskAgain?: boolean
}

export interface PermissionDoor {
  /** Shows no dialog. */
  read(): Promise<PermissionAnswer>
  /** Shows the system's request, where the system still will. */
  ask(): Promise<PermissionAnswer>
}

/**
 * Android's answer is that of a refusal for good also when an "Only this time" has run out, when a request was dismissed
 * without an answer, or when an app that was long unused has lost its permissions. Only a new request tells which it is.
 */
export function askableUntilRefused(device: PermissionDoor): PermissionDoor {
  let wasRefused = false
  return {
    read: async () => ({ ...(await device.read()), ...(!wasRefused && { canAskAgain: true }) }),
    async ask() {
      const answer = await device.ask()
      wasRefused = !answer.granted
      return answer
    },
  }
}
