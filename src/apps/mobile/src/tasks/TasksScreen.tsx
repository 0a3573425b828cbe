/*
 * Lists the tasks of all machines, with a filter, a search and two ways to begin a new one.
 * `useFleetTasks` delivers the rows along with the reasons why there may be none; filter and
 * search are kept here and narrow the rows on each drawing. If nothing is left to show, `empty`
 * explains why. Machines listed as silent are named below the list, so that rows from the others
 * can stand beside that notice.
 */
import { router, useIsFocused } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { openTask } from '../agents/taskHref'
import { filterTasks, type TaskFilter } from '../agents/taskList'
import { useFleetTasks } from '../agents/taskQueries'
import { Button } from '../controls/Button'
import { Screen } from '../controls/frame/Screen'
import { Icon } from '../controls/Icon'
import { Field } from '../controls/inputs/Field'
import { Seg } from '../controls/inputs/Seg'
import { EmptyState, Failed, Loading } from '../controls/Loaded'
import { Press } from '../controls/Press'
import { pressFill } from '../controls/pressFill'
import { Caption, Txt } from '../controls/Txt'
import { useT } from '../languages/useT'
import { useTheme } from '../theme/useTheme'
import { TaskRowView } from './TaskRowView'

/**
 * Each value is also the end of a translation key, `task.filter.…`, so a new filter needs its text
 * as well.
 */
const FILTERS = ['all', 'active', 'done'] as const
/**
 * Compared with all rows, not the filtered ones, so switching the filter does not make the search
 * field come and go.
 */
const SEARCH_FROM_ROWS = 7

/**
 * Shared by the plus button in the title bar and the compose row.
 */
const openNewTask = () => router.push('/new-task')

/** What agents do and did on all machines. */
export function TasksScreen() {
  const theme = useTheme()
  const t = useT()
  // Hands over whether this tab is in front, so the hook can tell a visible list from a hidden
  // one.
  const { rows, silent, loading, refresh, noMachines, unread } = useFleetTasks(useIsFocused())
  const [filter, setFilter] = useState<TaskFilter>('all')
  const [search, setSearch] = useState('')

  // The order of the cases matters. Loading comes first, as nothing can be said about machines or
  // tasks before it ends. A failed reading takes the place of the list only when there are no rows
  // at all. With 3 rows and a filter that matches none, the last case says that the filter is
  // empty, not that there are no tasks.
  const empty = loading ? (
    <Loading text={t('task.loading')} />
  ) : noMachines ? (
    <EmptyState icon="compute" text={t('task.noMachines')}>
      <Button label={t('home.pcA11y')} onPress={() => router.push('/machine')} />
    </EmptyState>
  ) : unread && !rows.length ? (
    <Failed text={t(unread === 'machines' ? 'conn.unread' : 'thr.unreachable')} onRetry={refresh} />
  ) : (
    <EmptyState icon="branch" text={t(rows.length ? 'task.emptyFilter' : 'task.empty')} />
  )

  return (
    <Screen
      kind="tab"
      title={t('task.title')}
      trailing={
        <Press
          aria-label={t('task.new.title')}
          hitSlop={6}
          onPress={openNewTask}
          style={(state) => [
            styles.round,
            styles.framed,
            { borderColor: theme.border, backgroundColor: pressFill(theme, state) },
          ]}
        >
          <Icon name="plus" size={17} color={theme.ink1} />
        </Press>
      }
    >
      <Screen.List
        recycle
        dismissKeyboard
        gap={8}
        data={filterTasks(rows, filter, search)}
        keyOf={({ key }) => key}
        row={(task) => <TaskRowView task={task} onPress={() => openTask(task)} />}
        header={
          <>
            <ComposeRow />
            <Seg
              value={filter}
              onChange={setFilter}
              options={FILTERS.map((value) => ({ value, label: t(`task.filter.${value}`) }))}
            />
            {/* While it holds words it stays, or they would hide rows with no way to clear them. */}
            {(rows.length >= SEARCH_FROM_ROWS || search !== '') && (
              <Field
                value={search}
                onChangeText={setSearch}
                placeholder={t('task.search')}
                autoCapitalize="none"
                autoCorrect={false}
              />
            )}
          </>
        }
        empty={empty}
        footer={
          silent.length > 0 && (
            <Caption font="mono" size={11} align="center" style={styles.silent}>
              {`${t('task.silent')} ${silent.join(', ')}`}
            </Caption>
          )
        }
        onRefresh={refresh}
      />
    </Screen>
  )
}

/**
 * Looks like a text field but is a button: the writing happens on the new task screen, which it
 * opens. It stands in the list's header and so scrolls away with the rows.
 */
function ComposeRow() {
  const theme = useTheme()
  const t = useT()
  return (
    <Press
      onPress={openNewTask}
      style={(state) => [
        styles.compose,
        { borderColor: theme.borderStrong, backgroundColor: pressFill(theme, state) },
      ]}
    >
      <Txt size={15.5} color="ink3">
        {t('task.describe')}
      </Txt>
      <View style={[styles.round, { backgroundColor: theme.accent }]}>
        <Icon name="plus" size={17} color={theme.accentInk} />
      </View>
    </Press>
  )
}

/**
 * `round` serves both plus buttons, and `framed` adds the border for the one in the title bar.
 * Each radius is half the height, 18 of 36 and 27 of 54, which makes a circle and a row with fully
 * round ends.
 */
const styles = StyleSheet.create({
  round: { width: 36, height: 36, borderRadius: 18, alignItems: 'center', justifyContent: 'center' },
  framed: { borderWidth: 1 },
  compose: {
    minHeight: 54,
    marginBottom: 4,
    paddingLeft: 18,
    paddingRight: 8,
    borderWidth: 1,
    borderRadius: 27,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
  },
  silent: { marginTop: 8 },
})
