import { StyleSheet, View } from 'react-native'
import { StreamView } from '../../platform/media/rtc'

interface CallVideoProps {
  url: string
  /** For the person's own picture, which they know from mirrors. */
  mirror?: boolean
  /** Lies behind everything else in its parent. */
  fill?: boolean
}

/** The picture of a camera in a call. A device without a media stack has none. */
export function CallVideo({ url, mirror = false, fill = false }: CallVideoProps) {
  return (
    <View aria-hidden style={fill ? StyleSheet.absoluteFill : { flex: 1 }}>
      <StreamView url={url} mirror={mirror} />
    </View>
  )
}
