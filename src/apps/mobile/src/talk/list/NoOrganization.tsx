/*
 * Looks for the person's organisations on mount and each time the app returns, then shows a wait,
 * a retry, or buttons for switching to one and for making a new one. The organisations live in the
 * session store; the state here tells how the looking went, whether a switch is running and
 * whether the last attempt failed.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Button } from '../../controls/Button'
import { EmptyState } from '../../controls/Loaded'
import { Caption, Hint } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { onAppReturn } from '../../platform/activity'
import { openOutside } from '../../platform/links'
import { useSessionStore } from '../../session/sessionStore'
import { organizationDoorUrl } from '../talkMayStart'

/** Whether the service has told which organisations there are. */
async function lookForOrganizations(): Promise<boolean> {
  const { refreshOrganization, loadOrganizations } = useSessionStore.getState()
  // A failed refresh is swallowed so that the list is still asked for. A failure of the list
  // itself becomes false, so this function's callers need no catch.
  await refreshOrganization().catch(() => undefined)
  return loadOrganizations().catch(() => false)
}

/** Stands in place of talk until the person is in an organisation; one made in the browser is noticed on return. */
export function NoOrganization() {
  const t = useT()
  const organizations = useSessionStore((session) => session.organizations)
  const [list, setList] = useState<'loading' | 'failed' | 'loaded'>('loading')
  const [isSwitching, setSwitching] = useState(false)
  const [failed, setFailed] = useState(false)
  // A list that was there once stays when it cannot be renewed.
  const look = async () => {
    const isLoaded = await lookForOrganizations()
    // Works from the state at the time of the answer: a failed look turns 'loading' into 'failed'
    // but leaves 'loaded' alone.
    setList((before) => (isLoaded || before === 'loaded' ? 'loaded' : 'failed'))
  }
  // Lets the effect below call the latest look without naming it as a dependency, so the listener
  // is set up once per mount.
  const lookNow = useEffectEvent(look)
  useEffect(() => {
    void lookNow()
    // What onAppReturn gives back serves as the effect's clean-up.
    return onAppReturn(() => void lookNow())
  }, [])

  // Takes away the old failure message and turns a rejection into state. The promise it returns
  // therefore resolves either way, and pick gets to release its buttons after a failed switch.
  const attempt = (work: Promise<void>) => {
    setFailed(false)
    return work.catch(() => setFailed(true))
  }
  const pick = async (id: string) => {
    setSwitching(true)
    await attempt(useSessionStore.getState().switchOrganization(id))
    setSwitching(false)
  }

  // Organisations already at hand are shown whatever the state of the list, so neither a running
  // look nor a failed one hides them.
  const hasAny = organizations.length > 0
  if (!hasAny && list === 'loading') return <EmptyState title={t('talk.loading')} />
  if (!hasAny && list === 'failed') {
    // Going back to 'loading' first replaces the retry button with the wait until the answer is
    // in.
    const again = () => {
      setList('loading')
      void look()
    }
    return (
      <EmptyState icon="refresh" tone="warn" text={t('talk.notice.unreachable')}>
        <Button variant="primary" label={t('talk.retry')} onPress={again} />
      </EmptyState>
    )
  }
  // Reached with organisations to choose from, or with a list that did load and is empty; only
  // then may the text say that there are none.
  return (
    <EmptyState
      testID="talk-no-organization"
      icon="people"
      tone="accent"
      title={t(hasAny ? 'talk.org.yoursTitle' : 'talk.empty.alone.title')}
      text={t(hasAny ? 'talk.org.yours' : 'talk.err.requireOrg')}
    >
      <View style={styles.choices}>
        {organizations.map(({ id, name }) => (
          <Button
            key={id}
            variant="primary"
            label={name}
            disabled={isSwitching}
            style={styles.choice}
            onPress={() => void pick(id)}
          />
        ))}
        <Button
          variant={hasAny ? 'ghost' : 'primary'}
          label={t('talk.org.create')}
          disabled={isSwitching}
          style={styles.choice}
          onPress={() => void attempt(openOutside(organizationDoorUrl()))}
        />
        {!hasAny && (
          <Caption align="center" line={18}>
            {t('talk.org.createHint')}
          </Caption>
        )}
        {failed && (
          <Hint role="alert" color="neg" align="center">
            {t('talk.org.failed')}
          </Hint>
        )}
      </View>
    </EmptyState>
  )
}

const styles = StyleSheet.create({
  choices: { width: 280, flexShrink: 1, gap: 10 },
  choice: { alignSelf: 'stretch' },
})
