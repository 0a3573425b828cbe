import { router, useLocalSearchParams } from 'expo-router'
import { Fragment, memo, startTransition, useEffect, useState } from 'react'
import { ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { CountBadge } from '../../controls/CountBadge'
import { ListItem } from '../../controls/cards/ListItem'
import { alpha } from '../../controls/colour'
import { Field } from '../../controls/Field'
import { FixedText } from '../../controls/FixedText'
import { AppBar } from '../../controls/frame/AppBar'
import { useFabClearPad, useModalBottomPad } from '../../controls/frame/bottomChrome'
import { leaveScreen } from '../../controls/frame/leaveScreen'
import { Icon } from '../../controls/Icon'
import { Press } from '../../controls/Press'
import { useAutoSelectNode } from '../../data/useAutoSelectNode'
import { useWorkspaces } from '../../data/workspaceQueries'
import { useLang } from '../../languages/language'
import { useT } from '../../languages/useT'
import { presenceKey } from '../../machines/machineState'
import { useSession } from '../../session/sessionStore'
import { useTheme } from '../../theme/useTheme'
import { useApprovalsWaiting, useInstalledSurfaces } from '../dock/dockSignals'
import { filterSurfaces } from './findPlaces'
import { type Cell, GROUPS, switcherCells } from './switcherCells'

const DEMO = { en: 'demo', ru: 'демо' }

/** About how high a row of tiles stands. */
const ROW_HEIGHT = 100

/** The places whose tiles are kept ready while they are not shown: the catalogue and some of the person's own. */
const KEPT_READY = 40

// The target takes the switcher's place, so that back leads to the screen beneath it.
const open = (href: string) => router.replace(href)

function useCells(): Cell[] {
  const t = useT()
  const { isSignedIn } = useSession()
  const { node } = useAutoSelectNode()
  const machine = isSignedIn && node ? node : null
  const approvals = useApprovalsWaiting()
  const surfaces = useInstalledSurfaces(isSignedIn)
  const workspaces = useWorkspaces(machine ? machine.id : null).data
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
  const { find } = useLocalSearchParams<{ find?: string }>()
  const [text, setText] = useState('')
  const query = text.trim()
  const cells = useCells()
  const modal = useModalBottomPad(40)
  const bottom = useFabClearPad('screen', modal.content)
  return (
    <View style={[styles.page, { backgroundColor: theme.bg }]}>
      <AppBar title={t('nav.title')} onBack={leaveScreen} />
      <Field
        value={text}
        onChangeText={setText}
        placeholder={t('nav.search')}
        autoFocus={find === '1'}
        autoCorrect={false}
        onSubmit={() => {
          const best = filterSurfaces(cells, text)[0]
          if (best) open(best.href)
        }}
        style={styles.search}
      />
      <Places cells={cells} query={query} frame={modal.frame} bottom={bottom} />
    </View>
  )
}

interface PlacesProps {
  cells: readonly Cell[]
  query: string
  frame: number
  bottom: number
}

function Places({ cells, query, frame, bottom }: PlacesProps) {
  const theme = useTheme()
  const t = useT()
  // Only as many tiles are drawn as the person can see, and more as the list is scrolled.
  const screenful = 2 * Math.ceil(useWindowDimensions().height / ROW_HEIGHT)
  const [screens, setScreens] = useState(1)
  const found = query
    ? filterSurfaces(cells, query)
    : [...GROUPS.keys()].flatMap((group) => cells.filter((cell) => cell.group === group))
  const drawn = found.slice(0, screens * screenful)
  // The others are made while nothing else is to do, so that a letter only has to show them.
  const [prepares, setPrepares] = useState(false)
  useEffect(() => startTransition(() => setPrepares(true)), [])
  const ready = prepares ? cells.slice(0, KEPT_READY).filter((cell) => !drawn.includes(cell)) : []

  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode="on-drag"
      scrollEventThrottle={32}
      onScroll={({ nativeEvent: { contentSize, contentOffset, layoutMeasurement } }) => {
        const below = contentSize.height - contentOffset.y - layoutMeasurement.height
        if (below < layoutMeasurement.height && drawn.length < found.length) setScreens(screens + 1)
      }}
      style={{ marginBottom: frame }}
      contentContainerStyle={{ paddingHorizontal: 18, paddingBottom: bottom }}
    >
      {!query && (
        <ListItem
          title={t('profile.title')}
          subtitle={t('nav.profileHint')}
          leading="shield"
          onPress={() => open('/profile')}
        />
      )}
      {found.length === 0 && (
        <Text style={[styles.empty, { color: theme.ink2, fontFamily: theme.type.family.sans }]}>
          {t('nav.empty')}
        </Text>
      )}
      <View style={[styles.grid, query !== '' && styles.ranked]}>
        {[...drawn, ...ready].map((cell, place) => (
          // One flat list, in which a tile stays what it was while the person types.
          <Fragment key={cell.key}>
            {!query && place < drawn.length && cell.group !== drawn[place - 1]?.group && (
              <Caption group={cell.group} />
            )}
            <View style={place < drawn.length ? styles.place : styles.away}>
              <Tile cell={cell} />
            </View>
          </Fragment>
        ))}
      </View>
    </ScrollView>
  )
}

function Caption({ group }: { group: Cell['group'] }) {
  const theme = useTheme()
  const t = useT()
  return (
    <Text
      role="heading"
      style={[styles.caption, { color: theme.ink3, fontFamily: theme.type.weight.monoMedium }]}
    >
      {t(GROUPS.get(group)!)}
    </Text>
  )
}

const Tile = memo(function Tile({ cell }: { cell: Cell }) {
  const theme = useTheme()
  const lang = useLang()
  const { accent = false, badge = 0 } = cell
  return (
    <Press
      shrinks
      aria-label={cell.label}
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
})

const styles = StyleSheet.create({
  page: { flex: 1 },
  search: { paddingHorizontal: 18, paddingBottom: 12 },
  caption: { width: '100%', fontSize: 10, letterSpacing: 0.7, textTransform: 'uppercase', marginTop: 4 },
  empty: { fontSize: 14, lineHeight: 20, paddingTop: 8 },
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: 10, paddingTop: 10 },
  ranked: { paddingTop: 0 },
  place: { flexGrow: 1, flexBasis: '46%', minWidth: 150 },
  away: { display: 'none' },
  tile: {
    flexGrow: 1,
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
