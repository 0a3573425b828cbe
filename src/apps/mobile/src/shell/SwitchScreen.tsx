/*
 * Draws the switcher: a search field above a list of tiles, each of which leads to one place in
 * the app. The hook useCells gathers session, machine, approvals, surfaces and workspaces into one
 * flat list of cells, which the screen filters by the search text and cuts into rows. Without a
 * search the rows stand under group captions; with one they form a single run without captions. A
 * press on a tile, or submitting the field, replaces the switcher with the chosen place.
 */
import { useLocalSearchParams, useRouter } from 'expo-router'
import { useDeferredValue, useState } from 'react'
import { FlatList, StyleSheet, Text, View } from 'react-native'
import { AppBar } from '../controls/AppBar'
import { useFabClearPad, useModalBottomPad } from '../controls/bottomChrome'
import { alpha } from '../controls/colour'
import { Field } from '../controls/Field'
import { FixedText } from '../controls/FixedText'
import { Icon } from '../controls/Icon'
import { ListItem } from '../controls/ListItem'
import { Press } from '../controls/Press'
import { useAutoSelectNode } from '../data/useAutoSelectNode'
import { useWorkspaces } from '../data/workspaceQueries'
import { useLang } from '../languages/language'
import { useT } from '../languages/useT'
import { presenceKey } from '../machines/machineState'
import { useSession } from '../session/sessionStore'
import { useTheme } from '../theme/useTheme'
import { CountBadge } from './CountBadge'
import { useApprovalsWaiting, useInstalledSurfaces } from './dockSignals'
import { filterSurfaces } from './findPlaces'
import { type Cell, GROUPS, switcherCells } from './switcherCells'

/**
 * Tile looks this up by the current language, beside the texts that come from t().
 */
const DEMO = { en: 'demo', ru: 'демо' }

/**
 * The list holds both kinds of row in one array, and renderItem tells them apart by the presence
 * of `caption`, so a row of tiles must never carry that field.
 */
type Row = { key: string; caption: string } | { key: string; cells: readonly Cell[] }

/** Tiles stand two in a row. */
function rowsOf(key: string, cells: readonly Cell[]): Row[] {
  const rows: Row[] = []
  // The key is the prefix plus the index of the first cell: five cells under "found" give found0,
  // found2 and found4, and the last row holds one tile. The number also keeps a group's tile rows
  // apart from its caption row, whose key is the bare group.
  for (let at = 0; at < cells.length; at += 2)
    rows.push({ key: `${key}${at}`, cells: cells.slice(at, at + 2) })
  return rows
}

/**
 * Collects what the cells depend on from several hooks and leaves their making to switcherCells.
 * The hooks run on each render whether or not somebody is signed in, as React demands, so the
 * signed-out case is handled in the values and not by an early return.
 */
function useCells(): Cell[] {
  const t = useT()
  const { isSignedIn } = useSession()
  const { node } = useAutoSelectNode()
  // A selected node counts only while somebody is signed in; otherwise the cells are built as if
  // there were no machine.
  const machine = isSignedIn && node ? node : null
  const approvals = useApprovalsWaiting()
  const surfaces = useInstalledSurfaces(isSignedIn)
  const workspaces = useWorkspaces(machine ? machine.id : null).data
  // Surfaces and workspaces that have not arrived yet go in as empty lists, so the grid can be
  // drawn before the data is there. Workspaces are also dropped when there is no machine, whatever
  // the query still holds. The machine itself is passed as the translated text of its presence, or
  // as null.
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
  const theme = useTheme()
  const t = useT()
  const router = useRouter()
  // A route opened with find=1 puts the cursor into the search field at once; any other value, or
  // none, leaves the keyboard closed.
  const { find } = useLocalSearchParams<{ find?: string }>()
  const [text, setText] = useState('')
  // The letter appears at once; the tiles follow as soon as they can.
  const query = useDeferredValue(text).trim()
  const cells = useCells()
  const shown = filterSurfaces(cells, query)
  const modal = useModalBottomPad(40)
  // The bottom room is split in two: the content part goes through this hook into the padding
  // after the last row, while the frame part becomes a margin below the list itself.
  const bottom = useFabClearPad('screen', modal.content)

  // The target takes the switcher's place, so that back leads to the screen beneath it.
  const open = (href: string) => router.replace(href)

  // A text of spaces only is trimmed to an empty query, so it shows the grouped view and not a
  // search.
  const rows: Row[] = query
    ? rowsOf('found', shown)
    : GROUPS.flatMap(([group, caption]) => {
        const members = shown.filter((cell) => cell.group === group)
        // A group without cells gives no rows at all, so no caption stands above nothing. If every
        // group is empty, the list has no rows and shows its empty text.
        return members.length > 0 ? [{ key: group, caption: t(caption) }, ...rowsOf(group, members)] : []
      })

  return (
    <View style={[styles.page, { backgroundColor: theme.bg }]}>
      <AppBar title={t('nav.title')} onBack={() => (router.canGoBack() ? router.back() : open('/'))} />
      <Field
        value={text}
        onChangeText={setText}
        placeholder={t('nav.search')}
        autoFocus={find === '1'}
        autoCorrect={false}
        onSubmit={() => {
          // Filters again with the text as it stands now, because the deferred query may still lag
          // behind the last letters when the person submits. Without a match nothing opens.
          const best = filterSurfaces(cells, text)[0]
          if (best) open(best.href)
        }}
        style={styles.search}
      />
      <FlatList
        data={rows}
        keyExtractor={(row) => row.key}
        renderItem={({ item }) =>
          'caption' in item ? (
            <Text
              role="heading"
              style={[styles.caption, { color: theme.ink3, fontFamily: theme.type.weight.monoMedium }]}
            >
              {item.caption}
            </Text>
          ) : (
            <View style={styles.row}>
              {item.cells.map((cell) => (
                <Tile key={cell.key} cell={cell} onPress={() => open(cell.href)} />
              ))}
            </View>
          )
        }
        initialNumToRender={9}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        style={{ marginBottom: modal.frame }}
        contentContainerStyle={{ paddingHorizontal: 18, paddingBottom: bottom }}
        ListHeaderComponent={
          query ? null : (
            <ListItem
              title={t('profile.title')}
              subtitle={t('nav.profileHint')}
              leading="shield"
              onPress={() => open('/profile')}
            />
          )
        }
        ListEmptyComponent={
          <Text style={[styles.empty, { color: theme.ink2, fontFamily: theme.type.family.sans }]}>
            {t('nav.empty')}
          </Text>
        }
      />
    </View>
  )
}

/**
 * The corner of a tile has room for one mark, and a count wins over the demo word: a demo cell
 * with badge 3 shows the 3, and with badge 0 it shows the word.
 */
function Tile({ cell, onPress }: { cell: Cell; onPress: () => void }) {
  const theme = useTheme()
  const lang = useLang()
  const { accent = false, badge = 0 } = cell
  return (
    <Press
      shrinks
      aria-label={cell.label}
      onPress={onPress}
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
            <FixedText style={{ color: theme.ink3, fontFamily: theme.type.family.mono, fontSize: 9.5 }}>
              {DEMO[lang]}
            </FixedText>
          )
        )}
      </View>
      <FixedText
        numberOfLines={1}
        style={[styles.label, { color: theme.ink, fontFamily: theme.type.weight.semibold }]}
      >
        {cell.label}
      </FixedText>
      <FixedText
        numberOfLines={2}
        style={[styles.hint, { color: theme.ink2, fontFamily: theme.type.family.sans }]}
      >
        {cell.hint}
      </FixedText>
    </Press>
  )
}

/**
 * Two tiles with a basis of 46% fit beside each other and grow to share the rest, while a single
 * tile in the last row grows to the full width. In a row narrower than 310 (twice the minimum of
 * 150 plus the gap of 10) the second tile wraps below the first.
 */
const styles = StyleSheet.create({
  page: { flex: 1 },
  search: { paddingHorizontal: 18, paddingBottom: 12 },
  caption: { fontSize: 10, letterSpacing: 0.7, textTransform: 'uppercase', marginTop: 14, marginBottom: 10 },
  empty: { fontSize: 14, lineHeight: 20, paddingTop: 8 },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 10, marginBottom: 10 },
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
  label: { fontSize: 14.5 },
  hint: { fontSize: 11.5, lineHeight: 15 },
})
