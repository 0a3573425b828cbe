/*
 * Draws the main navigation from the `DOCK` catalogue, as a row at the bottom or as a column in a
 * wide window. `BuddyTabBar` maps every catalogue entry to a memoised slot and decides which one
 * is lit; the slots themselves subscribe to unread messages, approvals and the mascot's state, so
 * those changes do not redraw the bar. A press on a tab passes through `show`, which lights the
 * slot first and switches the navigator after the paint. Places outside the tabs are opened
 * through the router instead and are lit by the current path.
 */
import { router, usePathname } from 'expo-router'
import type { BottomTabBarProps } from 'expo-router/js-tabs'
import { type ComponentProps, memo, type ReactNode, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { alpha } from '../../controls/colour'
import { useInsets } from '../../controls/frame/insets'
import { TAB_BAR_SLOT_BOTTOM, tabBarBox, tabBarSkirt } from '../../controls/frame/tabBar'
import { RAIL_WIDTH, useLayout } from '../../controls/frame/windowLayout'
import { useFleetRuns } from '../../data/runQueries'
import { useAutoSelectNode } from '../../data/useAutoSelectNode'
import { defineCopy } from '../../languages/defineCopy'
import { useT } from '../../languages/useT'
import { BuddyGestureTarget } from '../../mascot/BuddyGestureTarget'
import { BuddyTab } from '../../mascot/BuddyTab'
import { touchBoko, useLifePhase } from '../../mascot/lifePhase'
import { buddyPresence } from '../../mascot/presence'
import { useSession } from '../../session/sessionStore'
import { useTheme } from '../../theme/useTheme'
import { DOCK, type DockEntry, dockTabNames, routeSlotFocused } from '../switcher/catalogue'
import { DockSlot } from './DockSlot'
import { useApprovalsWaiting, useIsRinging, useUnreadMessages } from './dockSignals'

const useCopy = defineCopy({
  en: {
    holdHint: 'Tap to open BOKO, hold to talk',
    unread: (n: number) => `${n} unread`,
    waiting: (n: number) => `${n} waiting for your approval`,
  },
  ru: {
    holdHint: 'Нажми, чтобы открыть BOKO, удерживай, чтобы говорить',
    unread: (n) => `непрочитанных: ${n}`,
    waiting: (n) => `ждут твоего решения: ${n}`,
  },
})

const SLOTS_WIDTH = 640
/**
 * Stands outside `DOCK`, because it appears only in the rail and only when the layout reports a
 * tablet.
 */
const DESKTOP = { icon: 'code', label: 'desktop.slot', href: '/desktop' } as const

/**
 * A frame callback runs before its frame is painted, so the timeout inside it puts `act` behind
 * the paint. Calling `act` straight from the frame callback would hold that paint up.
 */
const afterPaint = (act: () => void) => requestAnimationFrame(() => setTimeout(act, 0))

/** `navigate`, not `push`: a double press must not open the same screen twice. */
const open = (href: string) => router.navigate(href)

/** What BOKO does, which the dock shows as his face. */
function usePresence() {
  const waiting = useApprovalsWaiting()
  const ringing = useIsRinging()
  const life = useLifePhase()
  const { isSignedIn } = useSession()
  const { node } = useAutoSelectNode()
  // Without a session or a selected node the id is null, and the hook is still called, since hooks
  // must run in the same order on every render.
  const runs = useFleetRuns(isSignedIn && node ? node.id : null).data
  // Queued runs count as work too. While there is no data, `runs?.some` gives undefined and
  // `Boolean` turns that into false, so BOKO does not look busy before the runs are known.
  const working = Boolean(runs?.some(({ status }) => status === 'running' || status === 'queued'))
  return buddyPresence({ ringing, waiting, working, life })
}

/**
 * Narrows the catalogue's union by its `kind`. A union such as `'route' | 'all'` keeps the members
 * of both kinds.
 */
type Entry<Kind> = Extract<DockEntry, { kind: Kind }>

// The slots are made in a loop, which the React Compiler does not memoise: with `memo`, a change of tab draws only
// the slots that it concerns.

interface TabSlotProps {
  entry: Entry<'tab'>
  /**
   * The navigator's key for the route, not its name: `tabPress` is addressed by key, while `show`
   * navigates by name.
   */
  tabKey: string
  focused: boolean
  rail: boolean
  navigation: BottomTabBarProps['navigation']
  show: (tab: string) => void
}

/**
 * `memo` compares props by identity, so `entry`, `navigation` and `show` must stay the same
 * objects between renders for a slot to be skipped.
 */
const TabSlot = memo(function TabSlot({ entry, tabKey, focused, rail, navigation, show }: TabSlotProps) {
  const t = useT()
  return (
    <DockSlot
      rail={rail}
      icon={entry.icon}
      label={t(entry.label)}
      focused={focused}
      badge={0}
      onPress={() => {
        // The event goes out even when the tab is already focused, so a screen can react to a
        // second press, for example by scrolling to its top. Only an unfocused tab whose event no
        // listener prevented is switched to.
        const press = navigation.emit({ type: 'tabPress', target: tabKey, canPreventDefault: true })
        if (!focused && !press.defaultPrevented) show(entry.name)
      }}
    />
  )
})

interface PlaceSlotProps {
  entry: Pick<Entry<'route' | 'all'>, 'icon' | 'label' | 'href'>
  focused: boolean
  rail: boolean
}

/**
 * Taken from the props of `DockSlot`, so that the two cannot drift apart.
 */
type Badge = Pick<ComponentProps<typeof DockSlot>, 'badge' | 'badgeText'>

function PlaceSlot({ entry: { icon, label, href }, ...slot }: PlaceSlotProps & Badge) {
  const t = useT()
  return <DockSlot {...slot} icon={icon} label={t(label)} onPress={() => open(href)} />
}

/**
 * Reads the unread count here and not in the bar, so a new message redraws this slot alone.
 */
const TalkSlot = memo(function TalkSlot(props: PlaceSlotProps) {
  const unread = useUnreadMessages()
  return <PlaceSlot {...props} badge={unread} badgeText={useCopy().unread(unread)} />
})

const OtherSlot = memo(function OtherSlot(props: PlaceSlotProps) {
  const waiting = useApprovalsWaiting()
  return <PlaceSlot {...props} badge={waiting} badgeText={useCopy().waiting(waiting)} />
})

interface BuddySlotProps {
  tab: string
  rail: boolean
  show: (tab: string) => void
}

/**
 * `usePresence` follows several stores and a query. Calling it inside this slot keeps their
 * updates away from the rest of the dock.
 */
const BuddySlot = memo(function BuddySlot({ tab, rail, show }: BuddySlotProps) {
  const copy = useCopy()
  const { state, mood, asleep } = usePresence()
  return (
    <BuddyGestureTarget
      tapHint={copy.holdHint}
      onRadial={() => {
        touchBoko()
        // Takes the same delayed path as a tab slot, but sends no `tabPress`, so listeners of that
        // event do not hear of it.
        show(tab)
      }}
      onListen={() => {
        touchBoko()
        open('/listen')
      }}
      style={[rail ? styles.buddyInRail : styles.buddyInDock, asleep && styles.asleep]}
    >
      <BuddyTab state={state} mood={mood} />
    </BuddyGestureTarget>
  )
})

/** The app's navigation: a dock at the bottom, or a rail at the side in a wide window. */
export function BuddyTabBar({ state, navigation }: Pick<BottomTabBarProps, 'state' | 'navigation'>) {
  const path = usePathname()
  const { rail, tablet } = useLayout()
  // The dock answers a press at once; the tabs, which take longer to change, follow in the next frame.
  const [next, setNext] = useState<string | null>(null)
  // The pressed tab wins until the navigator has caught up; after that `next` is null and the
  // navigator's own state decides.
  const focused = next ?? state.routes[state.index]?.name

  // With tab A open and B pressed, `next` becomes B and its slot lights up, the frame is painted,
  // then the navigator moves to B and `next` is cleared. Clearing it before the navigation would
  // light A again for a moment. `merge` with undefined params keeps those that the tab already
  // has.
  const show = (tab: string) => {
    setNext(tab)
    afterPaint(() => {
      navigation.navigate(tab, undefined, { merge: true })
      setNext(null)
    })
  }
  const slotOf = (entry: DockEntry) => {
    // Looked up by name, because the catalogue knows no route keys. An entry of kind `tab` or
    // `buddy` whose route the navigator does not have draws nothing.
    const tab = 'name' in entry ? state.routes.find(({ name }) => name === entry.name) : undefined
    switch (entry.kind) {
      case 'tab':
        return (
          tab && (
            <TabSlot
              key={entry.id}
              entry={entry}
              tabKey={tab.key}
              focused={tab.name === focused}
              rail={rail}
              navigation={navigation}
              show={show}
            />
          )
        )
      case 'buddy':
        return tab && <BuddySlot key={entry.id} tab={tab.name} rail={rail} show={show} />
      case 'route':
        return (
          <TalkSlot key={entry.id} entry={entry} focused={routeSlotFocused(entry.href, path)} rail={rail} />
        )
      case 'all': {
        // Lit when the focused tab has no slot of its own in the dock. Without the check for
        // undefined, an index that matches no route would light it as well.
        const elsewhere = focused !== undefined && !dockTabNames().includes(focused)
        return <OtherSlot key={entry.id} entry={entry} focused={elsewhere} rail={rail} />
      }
    }
  }

  if (!rail) return <Dock>{DOCK.map(slotOf)}</Dock>
  return (
    <Rail>
      {DOCK.map(slotOf)}
      <View style={styles.space} />
      {tablet && <PlaceSlot entry={DESKTOP} focused={routeSlotFocused(DESKTOP.href, path)} badge={0} rail />}
    </Rail>
  )
}

function Dock({ children }: { children: ReactNode }) {
  const theme = useTheme()
  const { width, column } = useLayout()
  const box = tabBarBox(useInsets().bottom, 'android')
  // In a column layout the slots share at most 640 and the rest is split between the sides: a
  // width of 1000 gives (1000 - 640) / 2 = 180, a width of 650 gives 5 and is raised to 10. The
  // plate uses `side - 2` and so reaches 2 past the slots on both sides.
  const side = column ? Math.max(10, (width - SLOTS_WIDTH) / 2) : 10
  return (
    <View style={[styles.dock, box, { paddingHorizontal: side, backgroundColor: theme.bg }]}>
      <View
        style={[
          styles.plate,
          {
            bottom: Math.max(2, box.paddingBottom - 2),
            left: side - 2,
            right: side - 2,
            borderColor: theme.border,
            backgroundColor: theme.chrome,
            boxShadow: `0px 4px 14px ${alpha(theme.ink, 0.08)}`,
          },
        ]}
      />
      {children}
      <View style={[tabBarSkirt(), { backgroundColor: theme.bg, pointerEvents: 'none' }]} />
    </View>
  )
}

/**
 * Scrolls when the window is too low for all slots. The content grows to at least the height of
 * the rail, so the flexible space pushes what follows it to the bottom; when the slots need more
 * room, that space shrinks to nothing.
 */
function Rail({ children }: { children: ReactNode }) {
  const theme = useTheme()
  const insets = useInsets()
  // The left inset is added to the width and again as padding, so the slots keep `RAIL_WIDTH`
  // beside a cutout.
  const width = RAIL_WIDTH + insets.left
  const padding = {
    paddingLeft: insets.left,
    paddingTop: insets.top + 10,
    paddingBottom: Math.max(insets.bottom, 10),
  }
  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      style={[styles.rail, { width, borderRightColor: theme.hairline, backgroundColor: theme.chrome }]}
      contentContainerStyle={[styles.railSlots, padding]}
      showsVerticalScrollIndicator={false}
    >
      {children}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  dock: { flexDirection: 'row', alignItems: 'flex-end' },
  plate: {
    position: 'absolute',
    top: 0,
    borderRadius: 24,
    borderWidth: StyleSheet.hairlineWidth,
    pointerEvents: 'none',
  },
  rail: { flexGrow: 0, flexShrink: 0, borderRightWidth: StyleSheet.hairlineWidth },
  railSlots: { flexGrow: 1, alignItems: 'stretch', gap: 6 },
  space: { flex: 1 },
  buddyInDock: { flex: 1, marginBottom: TAB_BAR_SLOT_BOTTOM },
  buddyInRail: { alignSelf: 'center', marginVertical: 6 },
  asleep: { opacity: 0.66, transform: [{ translateX: 14 }] },
})
