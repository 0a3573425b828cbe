/*
 * Shows a video at a fixed small size, passing the request headers on; the clipping rounds its
 * corners.
 */
import { StyleSheet } from 'react-native'
import { ServiceVideo } from '../controls/pictures/ServiceVideo'

export const EvidenceVideo = ({ uri, headers }: { uri: string; headers?: Record<string, string> }) => (
  <ServiceVideo uri={uri} headers={headers} style={styles.video} />
)

const styles = StyleSheet.create({ video: { width: 210, height: 130, borderRadius: 8, overflow: 'hidden' } })
