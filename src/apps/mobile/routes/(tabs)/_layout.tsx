export { RouteErrorBoundary as ErrorBoundary } from '../../src/crash/RouteErrorBoundary'
export { TabsLayout as default } from '../../src/shell/TabsLayout'
