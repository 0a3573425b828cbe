import { useEffect, useSyncExternalStore } from 'react'

interface Route {
  params: Record<string, string | string[] | undefined>
  pathname: string
  focused: boolean
}

const START: Route = { params: {}, pathname: '/', focused: true }
let route = START
const listeners = new Set<() => void>()

/** Changes what the screen under test sees of its route. Wrap it in `act` once the screen is drawn. */
export function setRoute(change: Partial<Route>): void {
  route = { ...route, ...change }
  for (const listener of listeners) listener()
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

const useRoute = () => useSyncExternalStore(subscribe, () => route)

type RemovalListener = (event: { data: { action: { type: string } } }) => void
const removalListeners = new Set<RemovalListener>()

const NAVIGATION = {
  addListener(_event: 'beforeRemove', listener: RemovalListener) {
    removalListeners.add(listener)
    return () => removalListeners.delete(listener)
  },
}

/** The screen under test is about to be taken down: by "GO_BACK" or "POP" when the person goes back. */
export function removeScreen(type: string): void {
  for (const listener of [...removalListeners]) listener({ data: { action: { type } } })
}

const router = {
  push: jest.fn(),
  navigate: jest.fn(),
  replace: jest.fn(),
  back: jest.fn(),
  dismissTo: jest.fn(),
  setParams: jest.fn(),
  canGoBack: jest.fn(() => true),
}

/** Stands for `expo-router`: a test imports `router` from there and looks at its calls. */
export const fakeRouterModule = {
  router,
  useRouter: () => router,
  useRoute,
  useNavigation: () => NAVIGATION,
  useGlobalSearchParams: () => useRoute().params,
  usePathname: () => useRoute().pathname,
  useIsFocused: () => useRoute().focused,
  useFocusEffect(effect: () => undefined | (() => void)) {
    const { focused } = useRoute()
    useEffect(() => (focused ? effect() : undefined), [focused, effect])
  },
  Redirect({ href }: { href: unknown }) {
    useEffect(() => void router.replace(href), [href])
    return null
  },
}

export function resetRouter(): void {
  route = START
  for (const call of Object.values(router)) call.mockReset()
  router.canGoBack.mockReturnValue(true)
}
