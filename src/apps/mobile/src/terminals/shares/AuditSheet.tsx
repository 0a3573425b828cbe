/*
 * Shows the recorded events of one share in a sheet, under a caption that names the guest, or the
 * short session id when there is no name. The query's data goes to a virtualised list; while that
 * has no rows, its empty slot tells whether the events are loading or there are none. The
 * backdrop, the sheet and the button at the bottom all close it through the same callback.
 */
import { StyleSheet, View } from 'react-native'
import { Button } from '../../controls/Button'
import { Screen } from '../../controls/frame/Screen'
import { BottomPadding } from '../../controls/frame/scrolling/ScreenScroll'
import { Loaded } from '../../controls/Loaded'
import { Scrim } from '../../controls/sheets/Scrim'
import { Sheet } from '../../controls/sheets/Sheet'
import { Caption, Hint } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { shortSid } from '../shortSid'
import { useShareAudit } from './shareQueries'
import { type AuditEvent, guestName, type SessionShare } from './shares'

/** What has happened on one share. */
export function AuditSheet({ share, onClose }: { share: SessionShare; onClose: () => void }) {
  const t = useT()
  // Rows are keyed by their place in this list, so two events that are equal in every field still
  // get different keys.
  const audit = useShareAudit(share.id)
  return (
    <Scrim onPress={onClose}>
      <Sheet title={t('share.audit')} onClose={onClose}>
        <Caption font="mono">
          {`${guestName(share) || shortSid(share.sid)} · ${share.workspaceId} · ${share.cmd}`}
        </Caption>
        <View style={styles.list}>
          <BottomPadding value={0}>
            <Screen.List
              recycle
              gutter={0}
              top={0}
              data={audit.data?.map((event, place) => ({ event, place }))}
              keyOf={({ place }) => String(place)}
              row={({ event }) => <EventLines event={event} />}
              empty={
                <Loaded
                  query={audit}
                  loading={<Hint>{t('sess.loading')}</Hint>}
                  empty={<Hint>{t('share.auditEmpty')}</Hint>}
                />
              }
            />
          </BottomPadding>
        </View>
        <Button variant="ghost" label={t('share.done')} onPress={onClose} style={styles.done} />
      </Sheet>
    </Scrim>
  )
}

function EventLines({ event: { at, actor, action, detail } }: { event: AuditEvent }) {
  const t = useT()
  // A missing time becomes NaN and so an invalid date, as does one that cannot be parsed. The
  // caption then names the actor alone instead of printing "Invalid Date".
  const time = new Date(at ?? Number.NaN)
  // Whatever is neither owner nor guest is told as the system.
  const who = t(
    actor === 'owner' ? 'share.actorOwner' : actor === 'guest' ? 'share.actorGuest' : 'share.actorSystem',
  )
  return (
    <View>
      <Caption font="mono" size={11}>
        {Number.isNaN(time.getTime()) ? who : `${time.toLocaleTimeString()} · ${who}`}
      </Caption>
      <Hint color="ink1">{detail ? `${action}: ${detail}` : action}</Hint>
    </View>
  )
}

const styles = StyleSheet.create({
  // A virtualised list has no height of its own.
  list: { height: 280, flexShrink: 1, marginVertical: 12 },
  done: { alignSelf: 'stretch' },
})
