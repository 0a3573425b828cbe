/*
 * Places a task's header, tabs, content and composer on a screen, and keeps no state of its own.
 * The parent holds the selected tab, hears of a change through onTab, and passes the content that
 * belongs to it as children. Trouble is a separate alert for parents to put among that content.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { TaskStatus } from '../../agents/taskList'
import { leaveScreen } from '../../controls/frame/leaveScreen'
import { Screen } from '../../controls/frame/Screen'
import { Seg } from '../../controls/inputs/Seg'
import { Hint } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { StatusPill } from '../StatusPill'

export type TaskTab = 'chat' | 'diff'

interface TaskFrameProps {
  title: string
  subtitle: string
  /**
   * Null while the status is not known, and then no pill is drawn.
   */
  status: TaskStatus | null
  /**
   * Goes to the pill together with `status`, so it has no effect while that is null.
   */
  stopped?: boolean
  tab: TaskTab
  onTab: (tab: TaskTab) => void
  /**
   * Joined to the tab's name with a space, as in "Diff +1 -0". When it is empty, the trim removes
   * that space.
   */
  diffTotalsLabel: string
  banner?: ReactNode
  /** The tab's content, which scrolls by itself. */
  children: ReactNode
  composer: ReactNode
}

/** What a run and a conversation share: header, tabs and the place of the composer. */
export function TaskFrame(props: TaskFrameProps) {
  const { title, subtitle, status, stopped, tab, onTab, diffTotalsLabel, banner, children, composer } = props
  const t = useT()
  return (
    <Screen
      title={title}
      subtitle={subtitle}
      onBack={() => leaveScreen('/tasks')}
      trailing={status && <StatusPill status={status} stopped={stopped} />}
      header={
        <View style={styles.header}>
          <Seg
            value={tab}
            onChange={onTab}
            options={[
              { value: 'chat', label: t('task.tab.chat') },
              { value: 'diff', label: `${t('task.tab.diff')} ${diffTotalsLabel}`.trim() },
            ]}
          />
          {banner}
        </View>
      }
      footer={composer}
    >
      {children}
    </Screen>
  )
}

/** A warning above or below a thread. */
export const Trouble = ({ text }: { text: string }) => (
  <Hint role="alert" color="warn" align="center" style={styles.trouble}>
    {text}
  </Hint>
)

const styles = StyleSheet.create({
  header: { paddingHorizontal: 16, paddingBottom: 6, gap: 8 },
  trouble: { paddingHorizontal: 16, paddingVertical: 8 },
})
