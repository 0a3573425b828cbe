export { RouteErrorBoundary as ErrorBoundary } from '../../src/crash/RouteErrorBoundary'
export { BuddyTabBar, TabsLayout as default } from '../../src/shell/TabsLayout'
