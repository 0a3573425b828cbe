/*
 * Draws the card that links this phone to an account, and keeps no state of its own. `handoff`
 * alone decides what is seen, and the button calls `connect`, which the inbox store's type
 * provides along with it.
 */
import { StyleSheet, View } from 'react-native'
import { Button } from '../../controls/Button'
import { Card } from '../../controls/cards/cardParts'
import { Appear } from '../../controls/motion/Appear'
import { Spinner } from '../../controls/Spinner'
import { Heading, Hint, Txt } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { APP_BASE_URL } from '../../service/origins'
import { useTheme } from '../../theme/useTheme'
import type { Inbox } from './inboxStore'

/** Offers a code to confirm in the web app, while the service does not take this phone for its person. */
export function ConnectCard({ handoff, connect }: Pick<Inbox, 'handoff' | 'connect'>) {
  const t = useT()
  const theme = useTheme()
  return (
    <Card>
      <Heading>{t('inbox.connectTitle')}</Heading>
      <Hint>{t('inbox.connectBody')}</Hint>
      {handoff && handoff !== 'starting' ? (
        <Appear style={styles.code}>
          <Txt selectable fixed aria-live="polite" font="monoMedium" size={28} style={styles.digits}>
            {handoff.userCode}
          </Txt>
          <Txt selectable font="mono" size={12} color="ink2" align="center">
            {`${APP_BASE_URL.replace(/^https?:\/\//, '')}/link`}
          </Txt>
          <View style={styles.waiting}>
            <Spinner color={theme.ink3} size={16} />
            <Hint style={{ flexShrink: 1 }}>{t('inbox.waiting')}</Hint>
          </View>
        </Appear>
      ) : (
        <Button
          variant="primary"
          label={t('inbox.getCode')}
          loading={handoff === 'starting'}
          onPress={connect}
        />
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  code: { alignItems: 'center', gap: 6, paddingVertical: 8 },
  digits: { letterSpacing: 4 },
  waiting: { flexDirection: 'row', alignItems: 'center', gap: 8, marginTop: 8 },
})
