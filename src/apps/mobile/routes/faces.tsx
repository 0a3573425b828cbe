export { RouteErrorBoundary as ErrorBoundary } from '../src/crash/RouteErrorBoundary'
export { FacesScreen as default } from '../src/pet/studio/FacesScreen'
