/*
 * Draws one tile of a pult, choosing the component by the tile's `kind`. An action tile passes its
 * target to the screen's `go`, while a question tile keeps a draft and sends it to the home
 * screen. Machine and status tiles read live data through hooks and lead to fixed routes. Those
 * two share `Reading` for the frame and the press, and `useMachine` for the selected node and the
 * word for its state.
 */
import type { PultTile, ShellDoc } from '@corvane/core/shells/shellDoc'
import { router } from 'expo-router'
import type { ReactNode } from 'react'
import { StyleSheet, TextInput, View } from 'react-native'
import { useAsks } from '../approvals/askQueries'
import { alpha } from '../controls/colour'
import { links } from '../controls/frame/links'
import { handPrompt } from '../controls/frame/promptHandoff'
import { inputDefaults } from '../controls/inputs/inputDefaults'
import { Press } from '../controls/Press'
import { pressFill } from '../controls/pressFill'
import { shortMachine } from '../controls/shortMachine'
import { Txt } from '../controls/Txt'
import { useFleetRuns } from '../data/runQueries'
import { useAutoSelectNode } from '../data/useAutoSelectNode'
import { useLang } from '../languages/language'
import { machineState, stateWord } from '../machines/machineState'
import { useUnreadNotices } from '../notify/notices'
import { useSession } from '../session/sessionStore'
import { useGoingBack, useTyped } from '../session/typed'
import { useTheme } from '../theme/useTheme'
import { usePultCopy } from './pultCopy'
import { actionTarget, type PultTarget, type TileOf } from './pultModel'

interface TileProps {
  tile: PultTile
  doc: ShellDoc
  /**
   * Only action tiles use this; the other kinds go through the router themselves.
   */
  go: (target: PultTarget) => void
}

/**
 * The whole document comes along because an action names its tool by id, and the id is looked up
 * in that same document at the moment of the press. A new kind of tile needs its own case here to
 * be drawn.
 */
export function Tile({ tile, doc, go }: TileProps) {
  switch (tile.kind) {
    case 'boko':
      return <BokoTile tile={tile} pultId={doc.id} />
    case 'machine':
      return <MachineTile label={tile.label} />
    case 'status':
      return <StatusTile tile={tile} />
    case 'action':
      return <ActionTile tile={tile} onPress={() => go(actionTarget(doc, tile))} />
  }
}

/**
 * The capitals come from the style, so the string itself keeps its case. A long caption is cut to
 * one line.
 */
const TileCaption = ({ children }: { children: string }) => (
  <Txt numberOfLines={1} font="mono" size={10.5} color="ink2" style={styles.caption}>
    {children}
  </Txt>
)

const Value = ({ children }: { children: string }) => (
  <Txt numberOfLines={1} font="semibold" size={20}>
    {children}
  </Txt>
)

/**
 * Size `l` changes the look of action tiles only; for the other kinds the size matters just for
 * the rows. `large` stands after `tile` in the list, so its minimum height of 150 replaces 84.
 */
function ActionTile({ tile, onPress }: { tile: TileOf<'action'>; onPress: () => void }) {
  const theme = useTheme()
  const copy = usePultCopy()
  return (
    <Press
      testID={`tile-${tile.id}`}
      onPress={onPress}
      style={({ pressed }) => [
        styles.tile,
        tile.size === 'l' && styles.large,
        {
          borderColor: alpha(theme.accent, 0.4),
          backgroundColor: alpha(theme.accent, pressed ? 0.24 : 0.12),
        },
      ]}
    >
      <TileCaption>{copy.action}</TileCaption>
      <Txt font="semibold" size={20}>
        {tile.label}
      </Txt>
    </Press>
  )
}

function BokoTile({ tile, pultId }: { tile: TileOf<'boko'>; pultId: string }) {
  const theme = useTheme()
  const copy = usePultCopy()
  // The key joins the pult and the tile, so tiles with the same id in two pults keep separate
  // drafts. The draft outlives the component: text typed before an unmount is there at the next
  // mount.
  const [typed, setTyped] = useTyped(`pult ${pultId} ${tile.id}`, '')
  // Going back drops the draft, while leaving in another way keeps it.
  useGoingBack(() => setTyped(''))
  const hint = tile.placeholder ?? copy.ask

  // The send key of the keyboard and the button both end here. Blank text returns before the field
  // is cleared, so nothing is sent; ` tea & milk ` goes out as `tea & milk`.
  function send(): void {
    const text = typed.trim()
    if (!text) return
    setTyped('')
    // The handoff comes before the navigation, so the prompt is already waiting when the home
    // screen opens. It must carry the same trimmed text as `q`, because a claim names the prompt
    // by its text.
    handPrompt('typed', text)
    router.navigate(links.home({ q: text }))
  }

  return (
    <View style={[styles.tile, { borderColor: theme.border, backgroundColor: theme.surface }]}>
      <TileCaption>{tile.label ?? 'BOKO'}</TileCaption>
      <View style={styles.question}>
        <TextInput
          testID={`tile-${tile.id}`}
          aria-label={hint}
          value={typed}
          onChangeText={setTyped}
          onSubmitEditing={send}
          placeholder={hint}
          placeholderTextColor={theme.ink3}
          {...inputDefaults(theme.accent)}
          returnKeyType="send"
          style={[
            styles.field,
            { color: theme.ink, fontFamily: theme.type.weight.regular, backgroundColor: theme.bg2 },
          ]}
        />
        <Press
          shrinks
          aria-label={copy.send}
          onPress={send}
          style={[styles.send, { backgroundColor: theme.accent }]}
        >
          <Txt aria-hidden fixed font="monoBold" size={20} color="accentInk">
            ↑
          </Txt>
        </Press>
      </View>
    </View>
  )
}

/** A tile that shows a live value; without `href` it leads nowhere. */
function Reading({ caption, href, children }: { caption: string; href?: string; children: ReactNode }) {
  // Without `href` the press is disabled and has no handler either, which keeps a status tile with
  // an unknown source inert.
  const theme = useTheme()
  return (
    <Press
      disabled={!href}
      onPress={href ? () => router.push(href) : null}
      style={(state) => [
        styles.tile,
        { borderColor: theme.border, backgroundColor: pressFill(theme, state) },
      ]}
    >
      <TileCaption>{caption}</TileCaption>
      <View>{children}</View>
    </Press>
  )
}

function useMachine() {
  const { node } = useAutoSelectNode()
  const lang = useLang()
  // The state stays empty while no node is selected, so callers check it before they show it. Only
  // `ru` asks for the Russian words.
  return { node, state: node && stateWord(machineState(node), lang === 'ru') }
}

function MachineTile({ label }: { label?: string }) {
  const copy = usePultCopy()
  const { node, state } = useMachine()
  // An empty name gives way to the id, and where shortening leaves nothing the full id is shown.
  return (
    <Reading caption={label ?? copy.machine} href="/machines">
      <Value>{node ? shortMachine(node.name || node.id) || node.id : copy.noMachine}</Value>
      {state && (
        <Txt size={12} color="ink3">
          {state}
        </Txt>
      )}
    </Reading>
  )
}

function StatusTile({ tile: { label, source } }: { tile: TileOf<'status'> }) {
  const copy = usePultCopy()
  const { node, state } = useMachine()
  // Hooks must run in the same order on every render, so all of them are called for each source,
  // and their arguments say whether this tile needs the data. A `machine` tile passes null for the
  // runs and false for the notices.
  const countsWaiting = useSession().isSignedIn && source === 'notifications'
  const runs = useFleetRuns(source === 'runs' ? node?.id : null).data ?? []
  const asks = useAsks(countsWaiting).data?.length ?? 0
  const unread = useUnreadNotices(countsWaiting)
  // Queued runs count as active too: one running, one queued and one in another state give 2.
  const active = runs.filter(({ status }) => status === 'running' || status === 'queued').length
  // A Map finds only its own keys, so a source called `constructor` gives undefined and the tile
  // says that it is not on this phone. Without a machine the runs read `·`, since a 0 would claim
  // that nothing is running. Two asks and one unread notice give 3; data that has not arrived
  // counts as 0.
  const shown = new Map([
    ['runs', { value: node ? String(active) : '·', href: '/tasks' }],
    ['notifications', { value: String(asks + unread), href: '/zavivedod' }],
    ['machine', { value: state ?? '·', href: '/machines' }],
  ]).get(source)
  return (
    <Reading caption={label ?? source} href={shown?.href}>
      {shown ? (
        <Value>{shown.value}</Value>
      ) : (
        <Txt size={13} color="ink3">
          {copy.notHere}
        </Txt>
      )}
    </Reading>
  )
}

const styles = StyleSheet.create({
  tile: { flex: 1, minWidth: 0, minHeight: 84, padding: 14, gap: 8, borderWidth: 1, borderRadius: 18 },
  large: { minHeight: 150, justifyContent: 'space-between' },
  caption: { letterSpacing: 0.9, textTransform: 'uppercase' },
  question: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  field: { flex: 1, minWidth: 0, minHeight: 44, paddingHorizontal: 14, borderRadius: 22, fontSize: 15 },
  send: { width: 44, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center' },
})
