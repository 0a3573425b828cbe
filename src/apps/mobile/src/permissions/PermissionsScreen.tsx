/*
 * Draws the permission guide, one card for each kind that the platform has, and lets the status
 * decide what a card offers. A status of "ask" gives a button for the system request, "blocked"
 * gives the consequence and a way to the settings, and the others show no action. Statuses and
 * actions come from `usePermissions`; the guide itself remembers only which card failed to open
 * the settings.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { Card } from '../controls/cards/cardParts'
import { leaveScreen } from '../controls/frame/leaveScreen'
import { Screen } from '../controls/frame/Screen'
import { useRouteParams } from '../controls/frame/useRouteParams'
import { Heading, Hint, Txt } from '../controls/Txt'
import { useLang } from '../languages/language'
import { SettingsByHand } from './PermissionNotice'
import { KIND_COPY, statusLabel, useGuideText } from './permissionCopy'
import type { PermissionKind } from './permissionModel'
import { permissions } from './permissions'
import { usePermissions } from './usePermissions'

export function PermissionsScreen() {
  const { first } = useRouteParams('first')
  // Only the exact text "1" counts as the first run, which is what the first-run check puts in the
  // route.
  return <PermissionsGuide first={first === '1'} onClose={() => leaveScreen()} />
}

/** Each permission with its reason, and the one thing that can be done about it now. */
export function PermissionsGuide({ first, onClose }: { first: boolean; onClose: () => void }) {
  const lang = useLang()
  const text = useGuideText()
  const { statuses, refresh, request, openSettings } = usePermissions()
  // Holds one kind, so the path by hand stands in one card at a time: a failure under Camera moves
  // it there from Microphone, and a success in either card clears it.
  const [failedFor, setFailedFor] = useState<PermissionKind | null>(null)
  // Taken from the model and not from `statuses`, so the cards are there before any status is
  // known. On the web the list is empty.
  const kinds = permissions().kinds()

  // On the first run there is no back handler, and the last button, then labelled "Not now", does
  // the closing.
  return (
    <Screen kind="modal" title={text('guide.title')} onBack={first ? null : onClose}>
      <Screen.Scroll gutter={18} bottom={32}>
        <Hint>{text('guide.lead')}</Hint>
        {kinds.map((kind) => {
          const { title, why, without } = KIND_COPY[kind][lang]
          // Undefined while the kind has not been read; the card then shows just its title and
          // reason.
          const status = statuses[kind]
          return (
            <Card key={kind} name={title}>
              <View style={styles.head}>
                <Heading>{title}</Heading>
                {status && (
                  <Txt
                    font="medium"
                    size={12.5}
                    color={status === 'granted' ? 'pos' : status === 'blocked' ? 'warn' : 'ink3'}
                  >
                    {statusLabel(status, lang)}
                  </Txt>
                )}
              </View>
              <Hint>{why}</Hint>
              {status === 'ask' && (
                <Button variant="primary" label={text('guide.allow')} onPress={() => request(kind)} />
              )}
              {status === 'blocked' && (
                <>
                  <Hint color="ink">{without}</Hint>
                  <Button
                    variant="primary"
                    label={text('guide.openSettings')}
                    onPress={async () => setFailedFor((await openSettings()) ? null : kind)}
                  />
                  {failedFor === kind && <SettingsByHand kind={kind} />}
                </>
              )}
            </Card>
          )
        })}
        <Button variant="ghost" label={text('guide.recheck')} onPress={refresh} style={styles.recheck} />
        <Button label={text(first ? 'guide.later' : 'guide.done')} onPress={onClose} />
      </Screen.Scroll>
    </Screen>
  )
}

/**
 * Wrapping lets the status drop below a long title instead of squeezing it.
 */
const styles = StyleSheet.create({
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'baseline',
    justifyContent: 'space-between',
    columnGap: 12,
  },
  recheck: { alignSelf: 'center' },
})
