/*
 * Lists the stored chats by project, with controls to search, filter, start a chat and add a
 * project. The search, the filter and the new name are local state; chats, projects and the active
 * id come from the chat store and are changed through its methods. chatGroups narrows the chats to
 * groups, rowsOf flattens these into captions and chats, and one row function draws both kinds.
 * Opening or starting a chat changes the store first and calls onNavigate after that.
 */
import { router } from 'expo-router'
import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useShallow } from 'zustand/react/shallow'
import { NEW_CHAT, useChatStore } from '../../chat/chatStore'
import type { ChatRecord } from '../../chat/history'
import { Button } from '../../controls/Button'
import { AppBar } from '../../controls/frame/AppBar'
import { Screen } from '../../controls/frame/Screen'
import { Icon } from '../../controls/Icon'
import { Field } from '../../controls/inputs/Field'
import { Press } from '../../controls/Press'
import { pressFill } from '../../controls/pressFill'
import { Caption, Hint, Txt } from '../../controls/Txt'
import { useTheme } from '../../theme/useTheme'
import { type ChatGroup, chatGroups, executionWords, isIn, type ProjectFilter } from './chatGroups'
import { useCopy } from './navigatorCopy'

interface ChatNavigatorProps {
  onClose: () => void
  /** A chat was opened or started. */
  onNavigate?: () => void
}

/**
 * The default for onNavigate. It replaces the route, so going back does not return to the
 * navigator; ChatDrawer passes its own onClose instead and stays on the same route.
 */
const goHome = () => router.replace('/?chat=1')

/** A chat, or the caption of the group that follows. */
type Row = { key: string; group: ChatGroup; chat?: ChatRecord }

/**
 * Puts the caption row, which has no chat, before the rows of its chats. The "group:" prefix keeps
 * a project's key apart from the chat ids in the same list: project p with chats a and b gives
 * "group:p", "a", "b".
 */
function rowsOf(group: ChatGroup): Row[] {
  const { project, chats } = group
  const key = `group:${typeof project === 'string' ? project : project.id}`
  return [{ key, group }, ...chats.map((chat) => ({ key: chat.id, group, chat }))]
}

/** Finds, opens and starts chats, and sorts them into projects. */
export function ChatNavigator({ onClose, onNavigate = goHome }: ChatNavigatorProps) {
  const say = useCopy()
  // The rest object is new on each call, so it has to be compared field by field. Leaving out
  // thread, draft and streaming means that a change to those alone, such as a growing answer, does
  // not redraw the navigator.
  const store = useChatStore(useShallow(({ thread, draft, streaming, ...rest }) => rest))
  const { chats, projects, activeId } = store
  const [search, setSearch] = useState('')
  const [filter, setFilter] = useState<ProjectFilter>('all')
  const [isNaming, setNaming] = useState(false)
  const [name, setName] = useState('')

  // Null comes from "all" as well as from the filter for no project, so a chat started under
  // either is started with null.
  const chosenProject = filter === 'all' ? null : filter.projectId
  // The values are new objects on each render, so the selected entry cannot be found by identity.
  // "all" is compared directly, and two project filters are compared through isIn, which reads the
  // entry's value as if it were a chat: filter p against value p is true, against null false.
  const filters: { key: string; title: string; value: ProjectFilter }[] = [
    { key: 'all', title: say.allChats, value: 'all' },
    { key: 'none', title: say.withoutProject, value: { projectId: null } },
    ...projects.map(({ id, title }) => ({ key: id, title, value: { projectId: id } })),
  ]

  const start = () => {
    store.newChat(chosenProject)
    onNavigate()
  }
  const open = (id: string) => {
    store.openChat(id)
    onNavigate()
  }
  // Submitting the field also comes here, past the disabled button, so a blank name has to be
  // refused again. The filter moves to the new project's id, so the next chat is started in it.
  const create = () => {
    if (!name.trim()) return
    setFilter({ projectId: store.addProject(name) })
    setName('')
    setNaming(false)
  }

  // The counts cover all chats and ignore the search. The move button compares the filter with the
  // store's own projectId, and shows only when they differ. Under "all" isIn is true, so the
  // button is hidden there and a null passed to moveToProject can only mean the filter for no
  // project.
  const header = (
    <View style={styles.controls}>
      <View style={styles.buttons}>
        <Button variant="primary" label={say.newChat} onPress={start} style={[styles.fill, styles.button]} />
        <Button
          variant="ghost"
          label={say.newProject}
          onPress={() => setNaming(!isNaming)}
          style={styles.button}
        />
      </View>
      <Field value={search} onChangeText={setSearch} placeholder={say.search} name={say.searchName} />
      {isNaming && (
        <>
          <Field
            autoFocus
            value={name}
            onChangeText={setName}
            onSubmit={create}
            placeholder={say.projectExample}
            name={say.projectName}
          />
          <Button label={say.create} disabled={!name.trim()} onPress={create} />
        </>
      )}
      <View>
        <Section>{say.projects}</Section>
        {filters.map(({ key, title, value }) => (
          <FilterEntry
            key={key}
            title={title}
            count={chats.filter((chat) => isIn(value, chat)).length}
            selected={value === 'all' || filter === 'all' ? value === filter : isIn(filter, value)}
            onPress={() => setFilter(value)}
          />
        ))}
      </View>
      {!isIn(filter, store) && (
        <Button variant="ghost" label={say.moveHere} onPress={() => store.moveToProject(chosenProject)} />
      )}
      <Section>{say.chats}</Section>
    </View>
  )

  // Draws a caption when the row has no chat. Its count is of the chats that passed the filter and
  // the search, so a project Trip with two matches reads "Trip · 2". Only the caption tells "gone"
  // from "none"; the line under a chat uses the same words for both.
  const row = ({ group: { project, chats: members }, chat }: Row) => {
    const title = typeof project === 'string' ? say.noProject : project.title
    if (!chat)
      return (
        <Caption
          font="medium"
          style={styles.inset}
        >{`${project === 'gone' ? say.unavailable : title} · ${members.length}`}</Caption>
      )
    // NEW_CHAT is a marker kept as the title, so it is swapped for words in the user's language
    // only when drawn.
    return (
      <Entry selected={chat.id === activeId} onPress={() => open(chat.id)}>
        <View style={styles.fill}>
          <Txt numberOfLines={2} font="medium">
            {chat.title === NEW_CHAT ? say.untitled : chat.title}
          </Txt>
          <Caption numberOfLines={2} size={11.5}>
            {[title, ...executionWords(chat), `${chat.thread.length} ${say.messages}`].join(' · ')}
          </Caption>
        </View>
      </Entry>
    )
  }

  // The groups are worked out anew on each render, from the current search and filter. A search of
  // spaces counts as no search in the empty hint, which agrees with the trimming in chatGroups.
  return (
    <View style={styles.fill}>
      <AppBar title={say.title} onBack={onClose} />
      <Screen.List
        gap={2}
        top={2}
        bottom={20}
        gutter={14}
        data={chatGroups(chats, projects, filter, search).flatMap(rowsOf)}
        keyOf={({ key }) => key}
        kindOf={({ chat }) => (chat ? 'chat' : 'group')}
        row={row}
        header={header}
        empty={<Hint style={styles.inset}>{search.trim() ? say.noMatch : say.noChats}</Hint>}
        footer={
          <View style={[styles.inset, styles.footer]}>
            <Caption line={17}>{say.note}</Caption>
            {store.storageError && (
              <Hint role="alert" color="neg">
                {say.storageError}
              </Hint>
            )}
          </View>
        }
      />
    </View>
  )
}

const Section = ({ children }: { children: string }) => (
  <Txt role="heading" font="mono" size={10.5} color="ink3" style={[styles.inset, styles.section]}>
    {children}
  </Txt>
)

interface EntryProps {
  selected: boolean
  onPress: () => void
}

/**
 * The border is there in both states and takes the background's colour when not selected, so
 * selecting an entry does not shift its content by the border's width.
 */
function Entry({ selected, onPress, children }: EntryProps & { children: ReactNode }) {
  const theme = useTheme()
  return (
    <Press
      selected={selected}
      onPress={onPress}
      style={(state) => [
        styles.entry,
        {
          backgroundColor: pressFill(theme, state, selected ? theme.surface : theme.bg),
          borderColor: selected ? theme.border : theme.bg,
        },
      ]}
    >
      {children}
    </Press>
  )
}

/**
 * Takes out title and count, and hands the selection and the press on to Entry.
 */
function FilterEntry({ title, count, ...entry }: EntryProps & { title: string; count: number }) {
  const theme = useTheme()
  return (
    <Entry {...entry}>
      <Icon name="grid" size={15} color={entry.selected ? theme.accentText : theme.ink3} />
      <Txt numberOfLines={1} font="medium" style={styles.fill}>
        {title}
      </Txt>
      <Caption font="mono">{count}</Caption>
    </Entry>
  )
}

/**
 * minWidth 0 in fill lets a long title shrink and be cut, where it could otherwise push its
 * neighbours out of the row.
 */
const styles = StyleSheet.create({
  fill: { flex: 1, minWidth: 0 },
  controls: { gap: 10 },
  buttons: { flexDirection: 'row', gap: 8 },
  button: { paddingHorizontal: 12 },
  inset: { paddingHorizontal: 12, paddingVertical: 6 },
  section: { letterSpacing: 0.8 },
  entry: {
    minHeight: 44,
    paddingHorizontal: 11,
    paddingVertical: 8,
    borderWidth: 1,
    borderRadius: 12,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
  },
  footer: { marginTop: 14, gap: 10 },
})
