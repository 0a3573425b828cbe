/*
 * Draws the app's main navigation by turning the entries of DOCK into slots, laid out as a bottom
 * dock or as a side rail, depending on the window's layout. Tab entries switch screens through the
 * tab navigator whose state is passed in, while route entries go through the router. Presence is
 * gathered once per render: it gives the buddy its state and mood, and gives the 'all' slot its
 * badge. Dock and Rail only supply the frame and its insets around the same slots.
 */
import { usePathname, useRouter } from 'expo-router'
import type { BottomTabBarProps } from 'expo-router/js-tabs'
import type { ReactNode } from 'react'
import { StyleSheet, View, type ViewStyle } from 'react-native'
import { alpha } from '../controls/colour'
import { useInsets } from '../controls/insets'
import { TAB_BAR_SLOT_BOTTOM, tabBarBox, tabBarSkirt } from '../controls/tabBar'
import { RAIL_WIDTH, useLayout } from '../controls/windowLayout'
import { useFleetRuns } from '../data/runQueries'
import { useAutoSelectNode } from '../data/useAutoSelectNode'
import { useLang } from '../languages/language'
import { useT } from '../languages/useT'
import { BuddyGestureTarget } from '../mascot/BuddyGestureTarget'
import { BuddyTab } from '../mascot/BuddyTab'
import { touchBoko, useLifePhase } from '../mascot/lifePhase'
import { buddyPresence } from '../mascot/presence'
import { useSession } from '../session/sessionStore'
import { useTheme } from '../theme/useTheme'
import { DOCK, type DockEntry, dockTabNames, routeSlotFocused } from './catalogue'
import { DockSlot } from './DockSlot'
import { useApprovalsWaiting, useIsRinging, useUnreadMessages } from './dockSignals'

const HOLD_HINT = {
  en: 'Tap to open BOKO, hold to talk',
  ru: 'Нажми, чтобы открыть BOKO, удерживай, чтобы говорить',
}

/**
 * The width kept for the row of slots in a column layout; Dock turns what is left over into side
 * padding.
 */
const SLOTS_WIDTH = 640
const DESKTOP = '/desktop'

/** What keeps BOKO busy, and what the dock counts. */
function usePresence() {
  const waiting = useApprovalsWaiting()
  const ringing = useIsRinging()
  const life = useLifePhase()
  const { isSignedIn } = useSession()
  const { node } = useAutoSelectNode()
  // Without a signed-in person or a selected node the query gets null in place of an id. As long
  // as it has no data, the buddy counts as not working.
  const runs = useFleetRuns(isSignedIn && node ? node.id : null).data
  const working = Boolean(runs?.some(({ status }) => status === 'running' || status === 'queued'))
  return { waiting, ...buddyPresence({ ringing, waiting, working, life }) }
}

/** The way through the app: a dock at the bottom, or a rail at the side where the window asks for one. */
export function BuddyTabBar({ state, navigation }: Pick<BottomTabBarProps, 'state' | 'navigation'>) {
  const t = useT()
  const lang = useLang()
  const router = useRouter()
  const path = usePathname()
  const layout = useLayout()
  const presence = usePresence()
  const unread = useUnreadMessages()
  const { rail } = layout

  const focusedTab = state.routes[state.index]
  const show = (name: string) => navigation.navigate(name, undefined, { merge: true })
  // A place that is already on top is not opened once more by a second, hasty press.
  const open = (href: string) => router.navigate(href)

  // Gives the element for one entry of the catalogue, or null when a tab or buddy entry names a
  // route that the navigator does not have.
  const slotOf = (entry: DockEntry) => {
    switch (entry.kind) {
      case 'tab': {
        const tab = state.routes.find(({ name }) => name === entry.name)
        if (!tab) return null
        // Comparing by identity is enough, as both objects come from the same state.routes.
        const focused = tab === focusedTab
        return (
          <DockSlot
            key={entry.id}
            rail={rail}
            icon={entry.icon}
            label={t(entry.label)}
            focused={focused}
            badge={0}
            onPress={() => {
              // The event goes out before anything moves, so a listener can hold the switch back
              // with preventDefault. It is sent for the focused tab too, where show is then
              // skipped.
              const press = navigation.emit({ type: 'tabPress', target: tab.key, canPreventDefault: true })
              if (!focused && !press.defaultPrevented) show(tab.name)
            }}
          />
        )
      }
      case 'buddy':
        // Unlike the plain tabs, this slot sends no tabPress event. One gesture shows the buddy's
        // tab, the other opens /listen, and both report the touch to the life phase first.
        if (!state.routes.some(({ name }) => name === entry.name)) return null
        return (
          <BuddyGestureTarget
            key={entry.id}
            tapHint={HOLD_HINT[lang]}
            onRadial={() => {
              touchBoko()
              show(entry.name)
            }}
            onListen={() => {
              touchBoko()
              open('/listen')
            }}
            style={[rail ? styles.buddyInRail : styles.buddyInDock, presence.asleep && styles.asleep]}
          >
            <BuddyTab state={presence.state} mood={presence.mood} />
          </BuddyGestureTarget>
        )
      // Focus is judged by the path here, not by the navigator's state, and the badge carries the
      // unread messages.
      case 'route':
        return (
          <DockSlot
            key={entry.id}
            rail={rail}
            icon={entry.icon}
            label={t(entry.label)}
            focused={routeSlotFocused(entry.href, path)}
            badge={unread}
            onPress={() => open(entry.href)}
          />
        )
      // Lights up while the focused tab has no slot of its own in the dock, so the bar still marks
      // a place. Its badge counts the approvals that wait.
      case 'all':
        return (
          <DockSlot
            key={entry.id}
            rail={rail}
            icon={entry.icon}
            label={t(entry.label)}
            focused={focusedTab !== undefined && !dockTabNames().includes(focusedTab.name)}
            badge={presence.waiting}
            onPress={() => open(entry.href)}
          />
        )
    }
  }

  // Only the rail can end with the desktop slot, and only on a tablet. The flexible space before
  // it takes the free height and pushes it to the foot.
  if (!rail) return <Dock>{DOCK.map(slotOf)}</Dock>
  return (
    <Rail>
      {DOCK.map(slotOf)}
      <View style={styles.space} />
      {layout.tablet && (
        <DockSlot
          rail
          icon="code"
          label={t('desktop.slot')}
          focused={routeSlotFocused(DESKTOP, path)}
          badge={0}
          onPress={() => open(DESKTOP)}
        />
      )}
    </Rail>
  )
}

function Dock({ children }: { children: ReactNode }) {
  const theme = useTheme()
  const { width, column } = useLayout()
  const box = tabBarBox(useInsets().bottom, 'android')
  // In a column layout the slots stay centred within 640: a width of 1000 leaves 180 on each side,
  // while 650 would leave 5 and so falls back to 10. The plate reaches 2 further out than the
  // slots on both sides.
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

function Rail({ children }: { children: ReactNode }) {
  const theme = useTheme()
  const insets = useInsets()
  // The left inset is added to the width and taken again as padding, so the slots keep the same
  // room beside a cutout. The bottom uses the larger of inset and 10: an inset of 34 gives 34,
  // none gives 10.
  const frame: ViewStyle = {
    width: RAIL_WIDTH + insets.left,
    paddingLeft: insets.left,
    paddingTop: insets.top + 10,
    paddingBottom: Math.max(insets.bottom, 10),
    borderRightColor: theme.hairline,
    backgroundColor: theme.chrome,
  }
  return <View style={[styles.rail, frame]}>{children}</View>
}

/**
 * The plate is absolute and takes no touches, so it neither moves the slots nor blocks them. The
 * sleeping buddy is shifted by a transform, which leaves its neighbours where they are.
 */
const styles = StyleSheet.create({
  dock: { flexDirection: 'row', alignItems: 'flex-end' },
  plate: {
    position: 'absolute',
    top: 0,
    borderRadius: 24,
    borderWidth: StyleSheet.hairlineWidth,
    pointerEvents: 'none',
  },
  rail: { alignItems: 'stretch', gap: 6, borderRightWidth: StyleSheet.hairlineWidth },
  space: { flex: 1 },
  buddyInDock: { flex: 1, marginBottom: TAB_BAR_SLOT_BOTTOM },
  buddyInRail: { alignSelf: 'center', marginVertical: 6 },
  asleep: { opacity: 0.66, transform: [{ translateX: 14 }] },
})
