export { RouteErrorBoundary as ErrorBoundary } from '../src/crash/RouteErrorBoundary'
export { RootLayout as default } from '../src/shell/RootLayout'

/** Beneath every screen lie the tabs, also when a link opens the app on that screen. */
export const unstable_settings = { initialRouteName: '(tabs)' }
