import { useEffect } from 'react'
import { onAppReturn, tickWhileActive } from '../platform/activity'
import { useSession } from '../session/sessionStore'
import { repeatPush, resumePush } from './push'
import { allowCopies, dropReminderCopies, onReminderHush, syncReminderCopies } from './reminderCopies'

const REPEAT_MS = 60_000

/** Keeps push and the reminders' copies in step with who is signed in. */
export function ReminderSync() {
  const { status, email } = useSession()
  // biome-ignore lint/correctness/useExhaustiveDependencies: another person has another subscription
  useEffect(() => {
    if (status === 'signedOut') {
      allowCopies(null)
      void dropReminderCopies()
    }
    if (status !== 'signedIn') return
    void resumePush().then(() => syncReminderCopies())
    const stopReturns = onAppReturn(() => void syncReminderCopies())
    const stopRepeats = tickWhileActive(REPEAT_MS, () => void repeatPush())
    const stopHush = onReminderHush()
    return () => {
      stopReturns()
      stopRepeats()
      stopHush()
    }
  }, [status, email])
  return null
}
