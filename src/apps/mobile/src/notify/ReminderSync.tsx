import { useEffect } from 'react'
import { onAppReturn } from '../platform/activity'
import { useSession } from '../session/sessionStore'
import { resumePush } from './push'
import { allowCopies, dropReminderCopies, onReminderHush, syncReminderCopies } from './reminderCopies'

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
    const stopHush = onReminderHush()
    return () => {
      stopReturns()
      stopHush()
    }
  }, [status, email])
  return null
}
