import { useNavigationContainerRef, withLayoutContext } from 'expo-router'
import { createNativeStackNavigator } from 'expo-router/build/fork/native-stack/createNativeStackNavigator'
import { stackRouterOverride } from 'expo-router/build/layouts/StackClient'
import { useEffect } from 'react'
import { beforeSignOut } from '../session/ownerScope'
import { personKeyNow } from '../session/personKey'
import { useSessionStore } from '../session/sessionStore'
import { sessionSettled } from '../session/useSessionBootstrap'

export const TABS = '(tabs)'

const OPENS = new Set(['PUSH', 'NAVIGATE', 'REPLACE'])

/** These stay open when the person leaves: they sign people in and out, and their addresses hold nothing of anybody's. */
const STAY_OPEN = new Set(['sign-in', 'pair', 'profile', 'account-deletion'])

/** Takes down all that lies above the tabs, and begins these anew. */
const END_AT_TABS = { type: 'END_AT_TABS' }

const nameIn = (payload: object | undefined) => payload && 'name' in payload && payload.name
const addressOf = (route: object | undefined) =>
  route && JSON.stringify([nameIn(route), ('params' in route && route.params) || {}])

/**
 * There is one tabs group, and it lies beneath everything else. The router's own stack would lay a second
 * one, with all its screens anew, on top of whatever screen a tab is opened from.
 */
export const keepTabsBeneath: typeof stackRouterOverride = (original) => {
  const stack = { ...original, ...stackRouterOverride(original) }
  return {
    getStateForAction(state, action, options) {
      if (action.type === END_AT_TABS.type) {
        const outlasting = state.routes.filter(({ name }) => STAY_OPEN.has(name))
        const routes = [{ name: TABS }, ...outlasting.map(({ key, name, params }) => ({ key, name, params }))]
        return { ...original.getRehydratedState({ stale: true, routes }, options), key: state.key }
      }
      // A second tap, before what the first has opened lies under the finger, must not open it twice.
      if (action.type === 'PUSH' && addressOf(action.payload) === addressOf(state.routes[state.index]))
        return state
      const returns =
        OPENS.has(action.type) &&
        nameIn(action.payload) === TABS &&
        state.routes.some(({ name }) => name === TABS)
      const next = stack.getStateForAction(state, returns ? { ...action, type: 'POP_TO' } : action, options)
      if (!next) return next

      // The browser's history follows the length of `history`. Opening a tab must add an entry to it, although the
      // stack gets shorter; otherwise the browser would go back.
      const entries = state.history ?? state.routes
      const more = returns ? Number(action.type !== 'REPLACE') : next.routes.length - state.routes.length
      // Only the length is read. Each real entry would hold a copy of all entries before it.
      return { ...next, history: { length: Math.max(entries.length + more, 1) } as unknown[] }
    },
  }
}

/**
 * An address may hold what somebody has shared or asked for. It is gone when they leave, and before any screen is drawn
 * for the next person.
 */
export function useStackOfOnePerson(): void {
  const navigation = useNavigationContainerRef()
  useEffect(() => {
    const endAtTabs = () => navigation.current?.dispatch(END_AT_TABS)
    // What the start itself has opened is for whoever the session turns out to be.
    let person: number | null = null
    void sessionSettled.then(() => {
      person = personKeyNow()
    })
    const stops = [
      beforeSignOut(endAtTabs),
      useSessionStore.subscribe(() => {
        if (person === null || person === personKeyNow()) return
        person = personKeyNow()
        endAtTabs()
      }),
    ]
    return () => {
      for (const stop of stops) stop()
    }
  }, [navigation])
}

/** The platform's own stack, under the router's file names. */
export const RootStack = withLayoutContext(createNativeStackNavigator().Navigator)
