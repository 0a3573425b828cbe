import { Button } from '../../controls/Button'
import { EmptyState } from '../../controls/Loaded'
import { useT } from '../../languages/useT'
import { useTalk } from '../talkStore'

function askAgain() {
  // Until the answer comes the list is loading again.
  useTalk.setState({ peopleFailed: false })
  void useTalk.getState().loadPeople()
  void useTalk.getState().checkConfigured()
}

/** Stands for teammates who could not be loaded. */
export function NoPeople() {
  const t = useT()
  return (
    <EmptyState icon="refresh" tone="warn" text={t('talk.empty.failed')}>
      <Button variant="primary" label={t('talk.retry')} onPress={askAgain} />
    </EmptyState>
  )
}
