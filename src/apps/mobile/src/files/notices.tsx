/*
 * Small pieces of text about files: captions in capitals, a size, and a notice where the content
 * would be. SizeCap builds on Capitals and TooBig on Plaque, and both put their bytes through
 * `formatBytes`, so a size reads the same in either.
 */
import { StyleSheet, View } from 'react-native'
import { Icon } from '../controls/Icon'
import { Txt, type TxtProps } from '../controls/Txt'
import { useT } from '../languages/useT'
import { useTheme } from '../theme/useTheme'
import { formatBytes } from './fileModel'

/**
 * Props from the caller come after the defaults and win over them. Only the style is taken out
 * first, so that it is laid over the capitals' own instead of replacing it.
 */
export const Capitals = ({ style, ...rest }: TxtProps) => (
  <Txt font="mono" size={10} color="ink3" {...rest} style={[styles.capitals, style]} />
)

export const SizeCap = ({ bytes }: { bytes: number }) => (
  <Capitals style={styles.size}>{formatBytes(bytes)}</Capitals>
)

/** Stands in place of a file that cannot be shown. */
export function Plaque({ title, note }: { title: string; note?: string }) {
  const theme = useTheme()
  return (
    <View role="status" aria-live="polite" collapsable={false} style={styles.plaque}>
      <Icon name="stop" size={24} color={theme.ink3} />
      <Txt font="semibold" size={16} align="center">
        {title}
      </Txt>
      {note ? (
        <Txt font="mono" size={11.5} line={17} color="ink2" align="center">
          {note}
        </Txt>
      ) : null}
    </View>
  )
}

export function TooBig({ bytes }: { bytes: number }) {
  const t = useT()
  return <Plaque title={`${t('files.tooBig')} · ${formatBytes(bytes)}`} note={t('files.tooBig.note')} />
}

const styles = StyleSheet.create({
  capitals: { letterSpacing: 0.9, textTransform: 'uppercase' },
  size: { paddingHorizontal: 16 },
  plaque: { alignItems: 'center', gap: 10, paddingVertical: 56, paddingHorizontal: 24 },
})
