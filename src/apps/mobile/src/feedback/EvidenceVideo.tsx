import { StyleSheet } from 'react-native'
import { Video } from '../platform/media/video'

export const EvidenceVideo = ({ uri, headers }: { uri: string; headers?: Record<string, string> }) => (
  <Video uri={uri} headers={headers} style={styles.video} />
)

const styles = StyleSheet.create({ video: { width: 210, height: 130, borderRadius: 8, overflow: 'hidden' } })
