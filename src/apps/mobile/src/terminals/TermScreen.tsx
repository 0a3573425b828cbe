import { router, useLocalSearchParams } from 'expo-router'
import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { qkThreads } from '../agents/machineThreads'
import { Button } from '../controls/Button'
import { FixedText } from '../controls/FixedText'
import { AppBar } from '../controls/frame/AppBar'
import { useInsets } from '../controls/frame/insets'
import { leaveScreen } from '../controls/frame/leaveScreen'
import { useKeyboardInset } from '../controls/frame/useKeyboardInset'
import { Scrim } from '../controls/sheets/Scrim'
import { Sheet } from '../controls/sheets/Sheet'
import { queryClient } from '../data/queryClient'
import { qkPult } from '../data/queryKeys'
import { termSocketUrl } from '../data/terminalAddress'
import { useT } from '../languages/useT'
import { randomId } from '../platform/random'
import { openSocket } from '../platform/streams/socket'
import { useSession } from '../session/sessionStore'
import { useTheme } from '../theme/useTheme'
import { KeyPanel } from './KeyPanel'
import { SignedOutStrip, StatusStrip, StripRoom, WatchingStrip } from './strips'
import { type LineHandle, TermView } from './TermView'
import { createTerminalSession, initialTerminal, type TermCommand } from './terminalSession'

const PARAMS = ['node', 'ws', 'cmd', 'sid', 'attached', 'resume', 'draft'] as const
type Params = Record<(typeof PARAMS)[number], string>

/** A path with its query; values may hold anything. */
function pathTo(path: string, query: Record<string, string>): string {
  const pairs = Object.entries(query).map(([name, value]) => `${name}=${encodeURIComponent(value)}`)
  return `${path}?${pairs.join('&')}`
}

/** The live terminal that the route names. */
export function TermScreen() {
  const given = useLocalSearchParams()
  const params = Object.fromEntries(PARAMS.map((name) => [name, [given[name]].flat()[0] ?? ''])) as Params
  const { node, ws, cmd, sid, resume } = params
  const { isSignedIn, email } = useSession()
  // Another terminal or another person is another screen, also where the route stays.
  return <Terminal key={JSON.stringify([isSignedIn, email, node, ws, cmd, sid, resume])} {...params} />
}

function Terminal({ node, ws, cmd: word, sid, attached, resume, draft }: Params) {
  const t = useT()
  const theme = useTheme()
  const { bottom } = useInsets()
  const keyboard = useKeyboardInset()
  const cmd: TermCommand = word === 'claude' || word === 'codex' ? word : 'shell'

  const [state, show] = useState(() => initialTerminal(sid))
  const [session] = useState(() =>
    createTerminalSession(
      { cmd, sid, resume },
      {
        open: (plan, handlers) => openSocket(termSocketUrl(node, ws, cmd, plan), handlers),
        newThreadId: randomId,
        after(ms, run) {
          const timer = setTimeout(run, ms)
          return () => clearTimeout(timer)
        },
      },
      show,
    ),
  )
  const { status } = useSession()
  const [isCleared, setIsCleared] = useState(attached !== '1')
  // After a sign-out without a network the cookie is still good, and a socket would carry it.
  const mayDial = isCleared && status === 'signedIn'
  useEffect(() => {
    if (!mayDial || !node) return
    session.dial()
    return session.hangUp
  }, [session, mayDial, node])

  // The lists that lead here tell at once that the terminal is there, that it has ended, and that it was left.
  const hasEnded = state.status === 'closed'
  useEffect(() => {
    if (!state.sid && !hasEnded) return
    const readListsAgain = () => {
      for (const queryKey of [qkPult.shells(node, ws), qkThreads.list(node)])
        void queryClient.invalidateQueries({ queryKey })
    }
    readListsAgain()
    return readListsAgain
  }, [node, ws, state.sid, hasEnded])

  const conversation = resume && resume !== 'last' ? resume : state.threadId
  const openChat = () =>
    router.push(
      pathTo('/task', {
        kind: 'session',
        node,
        ws,
        sid: conversation,
        agent: cmd,
        ...(state.sid && { shell: state.sid }),
      }),
    )

  const line = useRef<LineHandle>(null)
  const insertDraft = () => {
    const unsent = session.insert(draft)
    if (unsent) line.current?.append(unsent)
  }

  const place = ws || t('term.wholeMachine')
  return (
    <View
      style={[styles.screen, { backgroundColor: theme.bg, paddingBottom: keyboard ? keyboard + bottom : 0 }]}
    >
      <AppBar
        title={cmd === 'shell' ? t('term.title') : cmd}
        subtitle={state.isResumed ? `${place} · ${t('term.resumed')}` : place}
        onBack={leaveScreen}
        trailing={
          node && conversation ? (
            <Button variant="ghost" label={t('term.chat')} onPress={openChat} style={styles.chat} />
          ) : null
        }
      />
      {node ? (
        <>
          <StripRoom>
            {status === 'signedOut' ? (
              <SignedOutStrip />
            ) : state.status !== 'open' ? (
              <StatusStrip
                state={state}
                onReconnect={session.reconnect}
                onWholeMachine={ws ? () => router.replace(pathTo('/term', { node, cmd: 'shell' })) : null}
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
          />
          <KeyPanel
            onKey={session.type}
            onInsert={draft ? insertDraft : null}
            bottom={keyboard ? 8 : Math.max(bottom, 8)}
          />
        </>
      ) : (
        <FixedText style={[styles.hint, { color: theme.ink2, fontFamily: theme.type.family.sans }]}>
          {t('sess.noMachine')}
        </FixedText>
      )}
      {node && !isCleared && status === 'signedIn' ? (
        <Scrim onPress={leaveScreen}>
          <Sheet title={t('term.attachWarnTitle')} onClose={leaveScreen}>
            <FixedText style={[styles.warning, { color: theme.ink2, fontFamily: theme.type.family.sans }]}>
              {t('term.attachWarn')}
            </FixedText>
            <View style={styles.answers}>
              <Button variant="ghost" label={t('sess.cancel')} onPress={leaveScreen} />
              <Button variant="primary" label={t('term.attachGo')} onPress={() => setIsCleared(true)} />
            </View>
          </Sheet>
        </Scrim>
      ) : null}
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  chat: { height: 36, paddingHorizontal: 12 },
  hint: { padding: 24, fontSize: 14, lineHeight: 21, textAlign: 'center' },
  warning: { fontSize: 14, lineHeight: 21 },
  answers: { flexDirection: 'row', justifyContent: 'flex-end', gap: 10, marginTop: 20 },
})
