import { DarkTheme, type NativeStackNavigationOptions, ThemeProvider as NavigationTheme } from 'expo-router'
import { Platform, type ViewStyle } from 'react-native'
import { BelowTopRoom } from '../controls/frame/TopRoom'
import { MOTION, modalTransition, stackTransition } from '../theme/motion'
import { useStill } from '../theme/still'
import { useTheme } from '../theme/useTheme'
import { ENTRANCES } from './entrances'
import { keepTabsBeneath, RootStack, TABS, useStackOfOnePerson } from './RootStack'
import { ScreenFrame } from './ScreenFrame'

/** Screens over the whole window; the others keep to the content column. */
const FULL_WIDTH = new Set([TABS, 'call', 'canvas', 'desktop', 'term', 'show', 'converse', 'listen'])

/** These paint up to the window's edges. */
const EDGE_TO_EDGE = new Set([TABS, 'call', 'canvas', 'desktop', 'listen'])

/**
 * These keep all that they hold when somebody else signs in: two that are at work signing them in, and the tabs, which
 * have frames of their own.
 */
const KEEP_STATE = new Set(['sign-in', 'pair', TABS])

const MODALS = [
  'create',
  'propose',
  'loop',
  'sign-in',
  'machine',
  'devices',
  'limits',
  'models',
  'profile',
  'permissions',
]

/** The screens that differ from a plain card, on a background. */
function screensOf(
  background: ViewStyle,
  still: boolean,
): [name: string, options: NativeStackNavigationOptions][] {
  const fromBelow: NativeStackNavigationOptions = {
    ...modalTransition(Platform.OS, still),
    contentStyle: [background, !still && ENTRANCES.sheet],
  }
  return [
    [TABS, { contentStyle: background }],
    ['desktop', { gestureEnabled: false }],
    ['call', { presentation: 'fullScreenModal', gestureEnabled: false, ...fromBelow }],
    ['switch', { presentation: 'modal', ...fromBelow }],
    [
      'listen',
      {
        presentation: 'transparentModal',
        contentStyle: [{ backgroundColor: 'transparent' }, !still && ENTRANCES.veil],
        animation: still ? 'none' : 'fade',
        animationDuration: MOTION.duration.base,
      },
    ],
    ...MODALS.map((name): [string, NativeStackNavigationOptions] => [name, { presentation: 'modal' }]),
  ]
}

/** The app's screens above one another, in the colours of the theme. */
export function ThemedStack() {
  const theme = useTheme()
  const still = useStill()
  const background = { backgroundColor: theme.bg }
  useStackOfOnePerson()
  return (
    <NavigationTheme
      value={{
        ...DarkTheme,
        dark: theme.scheme === 'dark',
        colors: {
          background: theme.bg,
          card: theme.chrome,
          text: theme.ink,
          border: theme.hairline,
          primary: theme.accent,
          notification: theme.warn,
        },
      }}
    >
      <BelowTopRoom>
        <RootStack
          UNSTABLE_router={keepTabsBeneath}
          screenOptions={{
            headerShown: false,
            statusBarStyle: theme.scheme === 'light' ? 'dark' : 'light',
            contentStyle: [background, !still && ENTRANCES.card],
            ...stackTransition(Platform.OS, still),
          }}
          screenLayout={({ children, route }) => (
            <ScreenFrame
              full={FULL_WIDTH.has(route.name)}
              sideInsets={!EDGE_TO_EDGE.has(route.name)}
              keepsState={KEEP_STATE.has(route.name)}
            >
              {children}
            </ScreenFrame>
          )}
        >
          {screensOf(background, still).map(([name, options]) => (
            <RootStack.Screen key={name} name={name} options={options} />
          ))}
        </RootStack>
      </BelowTopRoom>
    </NavigationTheme>
  )
}
