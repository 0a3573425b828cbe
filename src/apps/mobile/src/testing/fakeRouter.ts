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
