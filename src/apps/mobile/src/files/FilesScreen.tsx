/*
 * Lets a signed-in person browse one workspace of the selected machine and open a file from it.
 * Machine, workspace and path are derived anew on each render from the queries and three pieces of
 * state, so a choice that no longer exists falls back by itself. What is missing decides what is
 * drawn: the gate without a machine, the choices and the tree without an open file, else the file.
 */
import { router } from 'expo-router'
import { type ReactNode, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { workspaceLabel } from '../agents/labels'
import { Button } from '../controls/Button'
import { Chip } from '../controls/Chip'
import { Screen } from '../controls/frame/Screen'
import { useRouteParams } from '../controls/frame/useRouteParams'
import { EmptyState, Failed, Loaded } from '../controls/Loaded'
import { Hint } from '../controls/Txt'
import { useNodes } from '../data/portQueries'
import { qk, qkPult } from '../data/queryKeys'
import { isUnread, steady } from '../data/standingFailure'
import { useAutoSelectNode } from '../data/useAutoSelectNode'
import { useWorkspaces } from '../data/workspaceQueries'
import { useT } from '../languages/useT'
import { useBackButton } from '../platform/backButton'
import { useSession } from '../session/sessionStore'
import { FileView } from './FileView'
import { baseName } from './fileModel'
import { Capitals } from './notices'
import { Tree } from './Tree'

/** The files of a workspace on the selected machine, to read only. */
export function FilesScreen() {
  const t = useT()
  const { ws, view } = useRouteParams('ws', 'view')
  // The route parameters give only the first value of this state and of `chosen`; afterwards the
  // chips decide.
  const [isDocs, setIsDocs] = useState(view === 'docs')
  const [chosen, setChosen] = useState(ws)
  const [opened, setOpened] = useState<string | null>(null)

  const { isSignedIn } = useSession()
  const selected = useAutoSelectNode().node
  // Signed out, a selected machine is treated as none, which leads to the gate.
  const machine = isSignedIn ? selected : null
  const listing = useNodes()
  const projects = useWorkspaces(machine?.id)
  const { data: workspaces = [] } = projects
  const unread = isUnread(qkPult.workspaces(machine?.id ?? ''), projects)
  // An unknown or absent choice gives the first workspace, and an empty list gives undefined. With
  // `tea` and `jam` listed, `gone` yields `tea`.
  const workspace = (workspaces.find(({ id }) => id === chosen) ?? workspaces[0])?.id
  // A path means nothing without its machine and workspace. Title, back button and body all go by
  // this value and not by `opened`, so they agree.
  const path = machine && workspace ? opened : null

  useBackButton(path ? () => setOpened(null) : null)

  // Builds a press handler that also closes the file: a path from one workspace must not be looked
  // up in another.
  const choose = (change: () => void) => () => {
    change()
    setOpened(null)
  }

  // `FileView` replaces the tree instead of covering it, so state held inside `Tree` ends when a
  // file opens, while the view and the workspace, held here, survive. The tree depends on
  // `workspace` alone: when the listing counts as unread, the retry notice replaces the chips, and
  // a workspace that is still known keeps its tree.
  return (
    <Screen
      title={path ? baseName(path) : t(isDocs ? 'files.docs.title' : 'files.title')}
      subtitle={path ?? (machine && `${machine.name || machine.id} · ${t('files.readonly')}`)}
      onBack={path ? () => setOpened(null) : undefined}
      divider={!!path}
    >
      {!machine ? (
        isSignedIn ? (
          <Loaded query={steady(qk.nodes, listing)} empty={<Gate isSignedIn />} />
        ) : (
          <Gate isSignedIn={false} />
        )
      ) : path && workspace ? (
        <FileView node={machine.id} workspace={workspace} path={path} />
      ) : (
        <>
          <Choices caption={t('files.view.cap')}>
            <Chip label={t('files.view.docs')} selected={isDocs} onPress={choose(() => setIsDocs(true))} />
            <Chip label={t('files.view.all')} selected={!isDocs} onPress={choose(() => setIsDocs(false))} />
          </Choices>
          {unread ? (
            <Failed text={t('thr.unreachable')} busy={projects.isFetching} onRetry={projects.refetch} />
          ) : (
            <Choices caption={t('files.ws.cap')}>
              {workspaces.length === 0 && (
                <Hint line={32}>{t(projects.isPending ? 'files.ws.loading' : 'files.ws.empty')}</Hint>
              )}
              {workspaces.map((one) => (
                <Chip
                  key={one.id}
                  label={workspaceLabel(one) + (one.dirty ? ' ·' : '')}
                  selected={one.id === workspace}
                  onPress={choose(() => setChosen(one.id))}
                />
              ))}
            </Choices>
          )}
          {workspace ? (
            <Tree node={machine.id} workspace={workspace} isDocs={isDocs} onOpen={setOpened} />
          ) : null}
        </>
      )}
    </Screen>
  )
}

/**
 * The caption is also the accessible name of the group, so a screen reader can tell the two rows
 * of chips apart.
 */
function Choices({ caption, children }: { caption: string; children: ReactNode }) {
  return (
    <View role="group" aria-label={caption}>
      <Capitals style={styles.caption}>{caption}</Capitals>
      <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.chips}>
        {children}
      </ScrollView>
    </View>
  )
}

/**
 * Stands in both when nobody is signed in and when a signed-in person has no machine. The second
 * case drops the sign-in button and leaves connecting a machine as the one way on.
 */
function Gate({ isSignedIn }: { isSignedIn: boolean }) {
  const t = useT()
  return (
    <Screen.Scroll>
      <EmptyState
        icon="shield"
        title={t(isSignedIn ? 'files.gate.titleIn' : 'files.gate.title')}
        text={t(isSignedIn ? 'files.gate.bodyIn' : 'files.gate.body')}
      >
        {!isSignedIn && (
          <Button variant="primary" label={t('auth.signIn')} onPress={() => router.push('/sign-in')} />
        )}
        <Button label={t('files.gate.connect')} onPress={() => router.push('/machine')} />
      </EmptyState>
    </Screen.Scroll>
  )
}

const styles = StyleSheet.create({
  caption: { paddingHorizontal: 16 },
  chips: { gap: 8, paddingHorizontal: 16, paddingTop: 8, paddingBottom: 12 },
})
