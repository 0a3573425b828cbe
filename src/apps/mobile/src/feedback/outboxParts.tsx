/*
 * Small pieces shared by the feedback lists: a heading with a refresh button, and two lines that
 * draw nothing when their text is null or empty, so callers can pass a state straight in.
 */
import { StyleSheet, View } from 'react-native'
import { Chip } from '../controls/Chip'
import { Caption, Heading, Hint } from '../controls/Txt'
import { useT } from '../languages/useT'

export function ListHead({
  title,
  count,
  onRefresh,
}: {
  title: string
  /**
   * Leave it out while the number is unknown; a count of 0 is still shown.
   */
  count?: number
  onRefresh: () => void
}) {
  const t = useT()
  return (
    <View style={styles.head}>
      <View style={styles.title}>
        <Heading style={{ flexShrink: 1 }}>{title}</Heading>
        {count !== undefined && <Caption font="mono">{count}</Caption>}
      </View>
      <Chip label={t('feedback.refresh')} onPress={onRefresh} />
    </View>
  )
}

export const EmptyLine = ({ children }: { children: string | null }) =>
  children ? (
    <Hint color="ink3" align="center" style={styles.empty}>
      {children}
    </Hint>
  ) : null

/**
 * The alert role lets a screen reader announce the text as an error.
 */
export const ErrorLine = ({ children }: { children: string | null }) =>
  children ? (
    <Hint role="alert" color="neg">
      {children}
    </Hint>
  ) : null

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 12, marginTop: 10 },
  title: { flex: 1, flexDirection: 'row', alignItems: 'baseline', gap: 8 },
  empty: { paddingVertical: 20 },
})
