import { useEffect } from 'react'
import { useSession } from '../session/sessionStore'
import { resumePush } from './push'
import { allowCopies, dropReminderCopies } from './reminderCopies'

/** Keeps push and the reminders' copies in step with who is signed in. */
export function ReminderSync() {
  const { status, email } = useSession()
  // biome-ignore lint/correctness/useExhaustiveDependencies: another person has another subscription
  useEffect(() => {
    if (status === 'signedOut') {
      allowCopies(null)
      void dropReminderCopies()
    }
    // TODO: sync the reminders' copies after this and on each return to the app; clear those that the service hushes.
    if (status === 'signedIn') void resumePush()
  }, [status, email])
  return null
}
