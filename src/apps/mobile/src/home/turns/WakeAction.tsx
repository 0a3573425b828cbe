/*
 * Offers to wake a sleeping machine and tells below the button how that went. The label, the lock
 * and the outcome all follow the state of one mutation, so nothing else is stored here.
 */
import { Refusal } from '@corvane/core/refusal'
import { forgetSubscriptionProbe } from '../../chat/send/subscriptionProbe'
import { useWakeNode } from '../../data/portQueries'
import { type StringKey, useT } from '../../languages/useT'
import { ActionChip } from '../ActionChip'
import { Aside } from './cards'

/**
 * Any failure other than a Refusal has no code to go by and gets the general text.
 */
function failureText(failure: unknown): StringKey {
  const code = failure instanceof Refusal ? failure.code : ''
  if (code === 'wake_no_mac') return 'conn.err.wakeNoMac'
  return code === 'wake_no_peer' ? 'conn.err.wakeNoPeer' : 'conn.err.wakeFailed'
}

export function WakeAction({ nodeId }: { nodeId: string }) {
  const t = useT()
  const { mutate, data, error, isPending, isSuccess, isError } = useWakeNode()
  const wake = () => {
    // The next message must ask the machine again: the last answer, that it sleeps, is out of date.
    forgetSubscriptionProbe()
    mutate(nodeId)
  }
  const sent = data?.status === 'already_online' ? 'conn.wakeAlreadyOnline' : 'conn.wakeSent'
  // Success locks the button for good, whereas a failure leaves it free for another try.
  return (
    <>
      <ActionChip
        label={t(isPending ? 'conn.waking' : 'conn.wake')}
        disabled={isPending || isSuccess}
        onPress={wake}
      />
      {(isSuccess || isError) && (
        <Aside aria-live="polite" color={isError ? 'warn' : 'ink3'}>
          {t(isError ? failureText(error) : sent)}
        </Aside>
      )}
    </>
  )
}
