/*
 * Draws the switcher: a search field above a grid of places, where a press or enter puts the
 * chosen place in the switcher's stead. The outer component gathers session, machine, approvals,
 * surfaces and workspaces into one list of cells; the typed text lives a level lower, so typing
 * filters that list without building it again. A blank query shows the places by group below a
 * profile row, any other a flat list with the best match first.
 */
import { router } from 'expo-router'
import { Fragment, memo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { CountBadge } from '../../controls/CountBadge'
import { ListItem } from '../../controls/cards/ListItem'
import { alpha } from '../../controls/colour'
import { Screen } from '../../controls/frame/Screen'
import { useRouteParams } from '../../controls/frame/useRouteParams'
import { Icon } from '../../controls/Icon'
import { Field } from '../../controls/inputs/Field'
import { Press } from '../../controls/Press'
import { Hint, Txt } from '../../controls/Txt'
import { useAutoSelectNode } from '../../data/useAutoSelectNode'
import { useWorkspaces } from '../../data/workspaceQueries'
import { defineCopy } from '../../languages/defineCopy'
import { useT } from '../../languages/useT'
import { presenceKey } from '../../machines/machineState'
import { useSession } from '../../session/sessionStore'
import { useOwnSurfaces } from '../../surfaces/queries'
import { useTheme } from '../../theme/useTheme'
import { useApprovalsWaiting } from '../dock/dockSignals'
import { filterSurfaces } from './findPlaces'
import { type Cell, GROUPS, switcherCells } from './switcherCells'

const useCopy = defineCopy({ en: { demo: 'demo' }, ru: { demo: 'демо' } })

// The target takes the switcher's place, so that back leads to the screen beneath it.
const open = (href: string) => router.replace(href)

function useCells(): Cell[] {
  const t = useT()
  const { isSignedIn } = useSession()
  const { node } = useAutoSelectNode()
  // A node counts only while signed in; otherwise the workspace query gets a null id and the cells
  // get no machine.
  const machine = isSignedIn && node ? node : null
  const approvals = useApprovalsWaiting()
  const surfaces = useOwnSurfaces(isSignedIn).data
  const workspaces = useWorkspaces(machine ? machine.id : null).data
  // Surfaces and workspaces that have not arrived count as empty lists, so the cells can be built
  // before the queries answer.
  return switcherCells({
    t,
    signedIn: isSignedIn,
    machine: machine && t(presenceKey(machine)),
    approvals,
    surfaces: surfaces ?? [],
    workspaces: (machine && workspaces) ?? [],
  })
}

/** A searchable grid of every place that the person can open. */
export function SwitchScreen() {
  const t = useT()
  const cells = useCells()
  return (
    <Screen kind="modal" title={t('nav.title')}>
      <Search cells={cells} />
    </Screen>
  )
}

/** Holds the typed text, so that a letter draws neither the frame nor the cells anew. */
function Search({ cells }: { cells: readonly Cell[] }) {
  const t = useT()
  // The field takes the focus by itself only when the route carries find=1.
  const { find } = useRouteParams('find')
  const [text, setText] = useState('')
  return (
    <>
      <Field
        value={text}
        onChangeText={setText}
        placeholder={t('nav.search')}
        autoFocus={find === '1'}
        autoCorrect={false}
        onSubmit={() => {
          // For a query this is the first tile of the grid. For an empty field the filter returns
          // the cells untouched, so the first of them opens; when nothing matches, enter does
          // nothing.
          const best = filterSurfaces(cells, text)[0]
          if (best) open(best.href)
        }}
        style={styles.search}
      />
      <Places cells={cells} query={text.trim()} />
    </>
  )
}

function Places({ cells, query }: { cells: readonly Cell[]; query: string }) {
  const t = useT()
  // Without a query the cells are collected in the order of GROUPS, which puts equal groups side
  // by side, so a caption is due wherever the group differs from that of the cell before. Ranked
  // matches mix the groups and therefore carry no captions.
  const found = query
    ? filterSurfaces(cells, query)
    : [...GROUPS.keys()].flatMap((group) => cells.filter((cell) => cell.group === group))
  return (
    <Screen.Scroll gutter={18} top={0} gap={10} bottom={40} dismissKeyboard>
      {!query && (
        <ListItem
          title={t('profile.title')}
          subtitle={t('nav.profileHint')}
          leading="shield"
          onPress={() => open('/profile')}
        />
      )}
      {found.length === 0 && (
        <Hint size={14} style={styles.empty}>
          {t('nav.empty')}
        </Hint>
      )}
      <View style={styles.grid}>
        {found.map((cell, place) => (
          // Captions and tiles share one parent, so a letter keeps the tiles that still match.
          <Fragment key={cell.key}>
            {!query && cell.group !== found[place - 1]?.group && <GroupCaption group={cell.group} />}
            <Tile cell={cell} />
          </Fragment>
        ))}
      </View>
    </Screen.Scroll>
  )
}

function GroupCaption({ group }: { group: Cell['group'] }) {
  const t = useT()
  // The lookup finds its key, because captions are drawn only for the list that was itself built
  // from the keys of GROUPS.
  return (
    <Txt role="heading" font="monoMedium" size={10} color="ink3" style={styles.caption}>
      {t(GROUPS.get(group)!)}
    </Txt>
  )
}

/**
 * A new render of the parent redraws a tile only if it gets another cell object. Filtering hands
 * on the same objects, so tiles that still match are left alone while the person types.
 */
const Tile = memo(function Tile({ cell }: { cell: Cell }) {
  const theme = useTheme()
  const copy = useCopy()
  // A missing badge counts as 0, which draws no badge and sets no value for a screen reader. A
  // count above 0 takes the place of the demo mark.
  const { accent = false, badge = 0 } = cell
  return (
    <Press
      shrinks
      aria-label={cell.label}
      value={badge > 0 ? String(badge) : undefined}
      onPress={() => open(cell.href)}
      style={({ pressed }) => [
        styles.tile,
        {
          backgroundColor: pressed ? alpha(theme.accent, 0.14) : theme.surface,
          borderColor: accent ? alpha(theme.accent, 0.45) : theme.border,
        },
      ]}
    >
      <View style={styles.head}>
        <View style={[styles.icon, { backgroundColor: alpha(accent ? theme.accent : theme.ink3, 0.14) }]}>
          <Icon name={cell.icon} size={18} color={accent ? theme.accentText : theme.ink1} />
        </View>
        {badge > 0 ? (
          <CountBadge count={badge} size={20} fontSize={11} />
        ) : (
          cell.demo && (
            <Txt fixed font="mono" size={9.5} color="ink3">
              {copy.demo}
            </Txt>
          )
        )}
      </View>
      <Txt fixed font="semibold" size={14.5} numberOfLines={1}>
        {cell.label}
      </Txt>
      <Txt fixed size={11.5} line={15} color="ink2" numberOfLines={2}>
        {cell.hint}
      </Txt>
    </Press>
  )
})

/**
 * A basis of 46% fits two tiles in a row but not three, and a tile alone in its row grows to fill
 * it. Two tiles of at least 150 and the gap need 310, so a narrower grid falls to one column.
 */
const styles = StyleSheet.create({
  search: { paddingHorizontal: 18, paddingBottom: 12 },
  caption: { width: '100%', letterSpacing: 0.7, textTransform: 'uppercase', marginTop: 4 },
  empty: { paddingTop: 8 },
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  tile: {
    flexGrow: 1,
    flexBasis: '46%',
    minWidth: 150,
    borderRadius: 16,
    borderWidth: 1,
    padding: 12,
    gap: 4,
  },
  head: { flexDirection: 'row', alignItems: 'flex-start', justifyContent: 'space-between' },
  icon: { width: 32, height: 32, borderRadius: 10, alignItems: 'center', justifyContent: 'center' },
})
