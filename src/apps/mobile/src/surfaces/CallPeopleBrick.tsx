import { View } from 'react-native'
import { ListItem } from '../controls/cards/ListItem'
import { Hint } from '../controls/Txt'
import { useT } from '../languages/useT'
import { useTalk } from '../talk/talkStore'

/** The people who are on line, to ring. It shows what the talk store holds and opens no connection. */
export function CallPeopleBrick() {
  const t = useT()
  const configured = useTalk((talk) => talk.configured)
  const presence = useTalk((talk) => talk.presence)
  const ring = useTalk((talk) => talk.ring)
  if (configured === false) return <Hint>{t('talk.callsOff')}</Hint>
  if (presence.length === 0) return <Hint>{t('surface.nobody')}</Hint>
  return (
    <View style={{ gap: 6 }}>
      {presence.map(({ userId, name, busy }) => (
        <ListItem
          key={userId}
          title={name}
          subtitle={t(busy ? 'talk.busy' : 'conn.online')}
          leading="chat"
          tone={busy ? 'neutral' : 'pos'}
          onPress={busy ? undefined : () => ring(userId)}
        />
      ))}
    </View>
  )
}
