export { RouteErrorBoundary as ErrorBoundary } from '../../src/crash/RouteErrorBoundary'
export { BuddyTabBar } from '../../src/shell/BuddyTabBar'
export { TabsLayout as default } from '../../src/shell/TabsLayout'
