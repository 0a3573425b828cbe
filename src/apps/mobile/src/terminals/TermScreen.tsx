/*
 * Joins a route to a terminal session and draws that session's state. Each set of route values and
 * person gets its own `Terminal`, which creates one session on mount; the session opens sockets
 * through the functions given to it and reports every new state back for drawing. Dialling waits
 * until the person is signed in and, where somebody else may be in the shell, has agreed to join.
 * Keys, lines and drafts go down through the session, while output goes to the view by the handle
 * that it attaches.
 */
import { router } from 'expo-router'
import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoopTask } from '../agents/loopTask'
import { qkThreads } from '../agents/machineThreads'
import { WherePill } from '../chatTarget/WherePill'
import { Button } from '../controls/Button'
import { leaveScreen } from '../controls/frame/leaveScreen'
import { links } from '../controls/frame/links'
import { Screen } from '../controls/frame/Screen'
import { useRouteParams } from '../controls/frame/useRouteParams'
import { EmptyState } from '../controls/Loaded'
import { ConfirmSheet } from '../controls/sheets/ConfirmSheet'
import { queryClient } from '../data/queryClient'
import { qkPult } from '../data/queryKeys'
import { termSocketUrl } from '../data/terminalAddress'
import { useT } from '../languages/useT'
import { randomId } from '../platform/random'
import { openSocket } from '../platform/streams/socket'
import { useSession } from '../session/sessionStore'
import { KeyPanel } from './KeyPanel'
import { createPresence, wasHere } from './presence'
import { SignedOutStrip, StatusStrip, StripRoom, WatchingStrip } from './strips'
import { type LineHandle, TermView } from './TermView'
import { createTerminalSession, initialTerminal, type TermCommand } from './terminalSession'

const useParams = () => useRouteParams('node', 'ws', 'cmd', 'sid', 'attached', 'resume', 'draft')
type Params = ReturnType<typeof useParams>

/** The lists that lead here, which tell whether somebody is in a terminal. */
function readListsAgain(node: string, ws: string): void {
  // Lists on the screen are fetched again at once; others are only marked stale and read when they
  // are next shown.
  for (const queryKey of [qkPult.shells(node, ws), qkThreads.list(node)])
    void queryClient.invalidateQueries({ queryKey })
}

/** The live terminal that the route names. */
export function TermScreen() {
  const params = useParams()
  const { node, ws, cmd, sid, resume } = params
  const { isSignedIn, email } = useSession()
  // Another terminal or another person is another screen, also where the route stays.
  return <Terminal key={JSON.stringify([isSignedIn, email, node, ws, cmd, sid, resume])} {...params} />
}

function Terminal({ node, ws, cmd: word, sid, attached, resume, draft }: Params) {
  const t = useT()
  // Any other word, or none, means a plain shell: `fish` gives `shell`.
  const cmd: TermCommand = word === 'claude' || word === 'codex' ? word : 'shell'

  const [state, show] = useState(() => initialTerminal(sid))
  // Built once for each mount with the values of the first render. That is sound only because
  // `node`, `ws`, `cmd`, `sid` and `resume` are covered by the key in `TermScreen`; a value that
  // may change in place must not be captured here.
  const [session] = useState(() => {
    const presence = createPresence()
    return createTerminalSession(
      { cmd, sid, resume },
      {
        open: (plan, handlers) =>
          openSocket(termSocketUrl(node, ws, cmd, plan), {
            ...handlers,
            // Stands after the spread so that it replaces the session's own handler, which it
            // therefore has to call itself. Leaving comes before the lists are read, so that a
            // list fetched from here on is newer than the departure.
            onClose(code, reason) {
              handlers.onClose?.(code, reason)
              // Only now does the machine know that the phone has left.
              presence.leave()
              readListsAgain(node, ws)
            },
          }),
        newThreadId: randomId,
        after(ms, run) {
          const timer = setTimeout(run, ms)
          return () => clearTimeout(timer)
        },
      },
      (next) => {
        // Runs for each state, because a new shell gets its id only from the machine, some time
        // after the dial.
        presence.enter(next.sid)
        show(next)
      },
    )
  })
  const { status } = useSession()
  // Decided once, on mount: no question if the route does not say `attached=1`, or if the list
  // behind that claim may still have counted this phone. Later reads of the list do not bring the
  // question up; only the sheet's confirmation changes the value.
  const [isCleared, setIsCleared] = useState(
    () => attached !== '1' || wasHere(sid, queryClient.getQueryState(qkPult.shells(node, ws))?.dataUpdatedAt),
  )
  // After a sign-out without a network the cookie is still good, and a socket would carry it.
  const mayDial = isCleared && status === 'signedIn'
  // The cleanup hangs up on unmount and also when `mayDial` turns false, so a sign-out ends the
  // connection even if the screen stays.
  useEffect(() => {
    if (!mayDial || !node) return
    session.dial()
    return session.hangUp
  }, [session, mayDial, node])

  // Once the id is known, the lists can show the new shell.
  useEffect(() => {
    if (state.sid) readListsAgain(node, ws)
  }, [node, ws, state.sid])

  // An explicit id in `resume` is usable at once. With `last` or nothing the thread comes from the
  // machine, so there is no chat button before that.
  const conversation = resume && resume !== 'last' ? resume : state.threadId
  const openChat = () =>
    router.push(links.task({ kind: 'session', node, ws, sid: conversation, agent: cmd, shell: state.sid }))

  const line = useRef<LineHandle>(null)
  const [, setLoopTask] = useLoopTask()
  // The session either sends the draft or hands it to the callback for the field. The stored task
  // is cleared only if the draft was taken and the task still equals it; one edited since then
  // stays.
  const insertDraft = () => {
    const isTaken = session.insert(draft, (text) => line.current?.append(text))
    if (isTaken) setLoopTask((task) => (task.trim() === draft ? '' : task))
  }

  const place = ws || t('term.wholeMachine')
  // A sign-out outranks the socket's state in the strip, and watching matters only on an open
  // socket. The view's `name` keeps an unsent line: `["a","shop","shell"]` for a new terminal,
  // `["a","s"]` for one opened by id. `laterName` has that second form too, so a line typed in a
  // new terminal is found when the person returns to it from a list.
  return (
    <Screen
      title={cmd === 'shell' ? t('term.title') : cmd}
      subtitle={state.isResumed ? `${place} · ${t('term.resumed')}` : place}
      trailing={
        node ? (
          <>
            <View style={conversation ? styles.whereBesideChat : styles.where}>
              <WherePill scope="machine" nodeId={node} modelLabel="" />
            </View>
            {conversation ? (
              <Button variant="ghost" label={t('term.chat')} onPress={openChat} style={styles.chat} />
            ) : null}
          </>
        ) : null
      }
      footer={node ? <KeyPanel onKey={session.type} onInsert={draft ? insertDraft : null} /> : null}
    >
      {node ? (
        <>
          <StripRoom>
            {status === 'signedOut' ? (
              <SignedOutStrip />
            ) : state.status !== 'open' ? (
              <StatusStrip
                state={state}
                onReconnect={session.reconnect}
                onWholeMachine={ws ? () => router.replace(links.term({ node, cmd: 'shell' })) : null}
              />
            ) : state.isWatching ? (
              <WatchingStrip onTake={session.take} />
            ) : null}
          </StripRoom>
          <TermView
            onInput={session.type}
            onResize={session.resize}
            handleRef={session.attachView}
            lineRef={line}
            name={JSON.stringify(sid ? [node, sid] : [node, ws, cmd])}
            laterName={state.sid ? JSON.stringify([node, state.sid]) : null}
          />
        </>
      ) : (
        <EmptyState text={t('sess.noMachine')} />
      )}
      {node && !isCleared && status === 'signedIn' ? (
        <ConfirmSheet
          title={t('term.attachWarnTitle')}
          text={t('term.attachWarn')}
          confirmLabel={t('term.attachGo')}
          onConfirm={() => setIsCleared(true)}
          onClose={() => leaveScreen()}
        />
      ) : null}
    </Screen>
  )
}

const styles = StyleSheet.create({
  // A long name of the machine must leave room for the title.
  where: { maxWidth: 170 },
  whereBesideChat: { maxWidth: 124 },
  chat: { height: 36, paddingHorizontal: 12 },
})
