import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { defineCopy } from '../languages/defineCopy'
import { useTheme } from '../theme/useTheme'
import { Button } from './Button'
import { alpha, type Tone, toneColor } from './colour'
import { Icon } from './Icon'
import { Spinner } from './Spinner'
import { Hint, Txt } from './Txt'

const useCopy = defineCopy({
  en: { loading: 'Loading…', failed: 'Could not load this', retry: 'Try again' },
  ru: { loading: 'Загрузка…', failed: 'Не удалось загрузить', retry: 'Повторить' },
})

/** What `Loaded` reads of a query. */
export interface Loadable<Data> {
  data: Data | undefined
  error: Error | null
  isFetching?: boolean
  refetch?: () => unknown
}

interface LoadedProps<Data> {
  query: Loadable<Data>
  /** A spinner unless given. */
  loading?: ReactNode
  /** A general sentence and a button that asks again, unless given. */
  failed?: (error: Error) => ReactNode
  /** Stands for an answer that is null or an empty list. */
  empty?: ReactNode
  children?: (data: Data) => ReactNode
}

/**
 * Draws a query in each of its states. An answer that is there stays when a later request fails.
 * Without children it serves as the `empty` of a list: `empty={<Loaded query={q} empty={…} />}`.
 */
export function Loaded<Data>({ query, loading, failed, empty, children }: LoadedProps<Data>) {
  const { data, error, isFetching, refetch } = query
  if (data === undefined) {
    if (!error) return loading === undefined ? <Loading /> : loading
    return failed ? failed(error) : <Failed busy={isFetching} onRetry={refetch} />
  }
  const isEmpty = data === null || (Array.isArray(data) && data.length === 0)
  return empty !== undefined && (isEmpty || !children) ? empty : children?.(data)
}

/** Says that something is on its way. */
export function Loading({ text }: { text?: string }) {
  const theme = useTheme()
  const copy = useCopy()
  return (
    <View role="progressbar" aria-label={text ?? copy.loading} style={styles.state}>
      <Spinner color={theme.ink3} size={22} />
      {text ? <Hint align="center">{text}</Hint> : null}
    </View>
  )
}

interface FailedProps {
  title?: string
  /** The reason, in words for the person. */
  text?: string
  retryLabel?: string
  busy?: boolean
  onRetry?: () => unknown
}

/** Says that something did not come, and offers to ask again. */
export function Failed({ title, text, retryLabel, busy, onRetry }: FailedProps) {
  const copy = useCopy()
  return (
    <View role="alert" aria-live="assertive" collapsable={false}>
      <EmptyState icon="refresh" tone="warn" title={title ?? (text ? undefined : copy.failed)} text={text}>
        {onRetry && <Button label={retryLabel ?? copy.retry} loading={busy} onPress={() => void onRetry()} />}
      </EmptyState>
    </View>
  )
}

interface EmptyStateProps {
  icon?: string
  tone?: Tone
  title?: string
  text?: string
  /** What the person can do about it: buttons. */
  children?: ReactNode
  style?: StyleProp<ViewStyle>
  testID?: string
}

/** Stands where there is nothing to show yet. */
export function EmptyState({ icon, tone, title, text, children, style, testID }: EmptyStateProps) {
  const color = toneColor(useTheme(), tone)
  return (
    <View testID={testID} style={[styles.state, style]}>
      {icon ? (
        <View style={[styles.badge, { backgroundColor: alpha(color, 0.12) }]}>
          <Icon name={icon} size={24} color={color} />
        </View>
      ) : null}
      {title ? (
        <Txt font="semibold" size={16} align="center">
          {title}
        </Txt>
      ) : null}
      {text ? (
        <Hint size={14} line={21} align="center" style={styles.text}>
          {text}
        </Hint>
      ) : null}
      {children ? <View style={styles.actions}>{children}</View> : null}
    </View>
  )
}

const styles = StyleSheet.create({
  state: { alignItems: 'center', gap: 8, paddingVertical: 36, paddingHorizontal: 20 },
  badge: {
    width: 56,
    height: 56,
    borderRadius: 28,
    marginBottom: 6,
    alignItems: 'center',
    justifyContent: 'center',
  },
  text: { maxWidth: 380 },
  actions: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 10, marginTop: 10 },
})
