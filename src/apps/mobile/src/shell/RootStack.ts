import { withLayoutContext } from 'expo-router'
import { createNativeStackNavigator } from 'expo-router/build/fork/native-stack/createNativeStackNavigator'
import { stackRouterOverride } from 'expo-router/build/layouts/StackClient'

export const TABS = '(tabs)'

const OPENS = new Set(['PUSH', 'NAVIGATE', 'REPLACE'])

const names = (payload: object | undefined) => payload !== undefined && 'name' in payload && payload.name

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
        names(action.payload) === TABS &&
        state.routes.some(({ name }) => name === TABS)
      return stack.getStateForAction(state, returns ? { ...action, type: 'POP_TO' } : action, options)
    },
  }
}

/** The platform's own stack, under the router's file names. */
export const RootStack = withLayoutContext(createNativeStackNavigator().Navigator)
