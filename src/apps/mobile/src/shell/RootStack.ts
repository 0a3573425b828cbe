import { withLayoutContext } from 'expo-router'
import { createNativeStackNavigator } from 'expo-router/build/fork/native-stack/createNativeStackNavigator'
import { stackRouterOverride } from 'expo-router/build/layouts/StackClient'

export const TABS = '(tabs)'

const OPENS = new Set(['PUSH', 'NAVIGATE', 'REPLACE'])

const nameIn = (payload: object | undefined) => payload && 'name' in payload && payload.name

/**
 * There is one tabs group, and it lies beneath everything else. The router's own stack would lay a second
 * one, with all its screens anew, on top of whatever screen a tab is opened from.
 */
export const keepTabsBeneath: typeof stackRouterOverride = (original) => {
  const stack = { ...original, ...stackRouterOverride(original) }
  return {
    getStateForAction(state, action, options) {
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

/** The platform's own stack, under the router's file names. */
export const RootStack = withLayoutContext(createNativeStackNavigator().Navigator)
