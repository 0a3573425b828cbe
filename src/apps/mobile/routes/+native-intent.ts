import { incomingRoute } from '../src/shell/incomingLinks'

/** The router opens what this gives for every link that the system hands to the app. */
export const redirectSystemPath = ({ path }: { path: string }): string => incomingRoute(path)
