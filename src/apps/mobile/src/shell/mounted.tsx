import { CallRoot } from '../calls/CallRoot'
import { NodesLiveSync } from '../machines/NodesLiveSync'
import { PageSurfaceSync } from './PageSurfaceSync'

// What works or lies beside the screens, in the order in which it is mounted.

/** Works for as long as the app runs. */
export const Syncs = () => (
  <>
    <PageSurfaceSync />
    <NodesLiveSync />
  </>
)

/** May lie above the screens; how high is up to the style of each. */
export const Overlays = () => (
  <>
    <CallRoot />
  </>
)

/** Works beside the tabs while somebody is signed in. */
export const SignedInSyncs = () => <></>
