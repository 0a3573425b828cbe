/*
 * Shows the state of a task as a small tinted pill, with a dot while the task is active. Wording
 * and colour are chosen apart, because a stopped task is worded differently but keeps an active
 * colour while it still runs or waits.
 */
import { StyleSheet, View } from 'react-native'
import type { TaskStatus } from '../agents/taskList'
import { alpha } from '../controls/colour'
import { Txt } from '../controls/Txt'
import { useT } from '../languages/useT'
import { useTheme } from '../theme/useTheme'

/**
 * Names of theme colours, looked up when the pill is drawn.
 */
const INKS = { running: 'cyber', waiting: 'warn', done: 'ink3', failed: 'neg' } as const

interface Standing {
  status: TaskStatus
  stopped?: boolean
}

/**
 * `stopped` wins over any status: a failed task that was stopped reads as stopped.
 */
export const statusKey = ({ status, stopped }: Standing) =>
  `task.status.${stopped ? 'stopped' : status}` as const

export function StatusPill({ status, stopped }: Standing) {
  const theme = useTheme()
  const t = useT()
  const isActive = status === 'running' || status === 'waiting'
  // Stopped and failed gives the quiet `ink3` instead of `neg`.
  const color = theme[stopped && !isActive ? 'ink3' : INKS[status]]
  return (
    <View style={[styles.pill, { borderColor: alpha(color, 0.45), backgroundColor: alpha(color, 0.1) }]}>
      {isActive && <View style={[styles.dot, { backgroundColor: color }]} />}
      <Txt fixed font="mono" size={10.5} color={color}>
        {t(statusKey({ status, stopped }))}
      </Txt>
    </View>
  )
}

const styles = StyleSheet.create({
  pill: {
    height: 22,
    paddingHorizontal: 8,
    borderWidth: 1,
    borderRadius: 11,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
  },
  dot: { width: 6, height: 6, borderRadius: 3 },
})
