import { CallRoot } from '../calls/CallRoot'
import { CallOverlay } from '../calls/screens/CallOverlay'
import { CaptureSync } from '../capture/CaptureSync'
import { ConsentGate } from '../consent/ConsentGate'
import { InventorySync } from '../feedback/InventorySync'
import { FeedbackTool } from '../feedback/tool/FeedbackTool'
import { FilmingOverlay } from '../filming/FilmingOverlay'
import { NodesLiveSync } from '../machines/NodesLiveSync'
import { IslandSync } from '../notify/IslandSync'
import { ReminderSync } from '../notify/ReminderSync'
import { FirstRunPermissions } from '../permissions/FirstRunPermissions'
import { TodoSync } from '../todo/TodoSync'
import { PhoneVoiceSync } from '../voice/PhoneVoiceSync'
import { LayoutGate } from './desktop/LayoutGate'
import { TimeZoneSync } from './TimeZoneSync'
import { UpdateGate } from './update/UpdateGate'

// What works or lies beside the screens, in the order in which it is mounted. All of it is loaded after the
// first frame; what cannot wait that long belongs in useStartWork.ts.

/** Works for as long as the app runs. */
export const Syncs = () => (
  <>
    <CaptureSync />
    <TodoSync />
    <ReminderSync />
    <IslandSync />
    <NodesLiveSync />
    <InventorySync />
    <PhoneVoiceSync />
    <TimeZoneSync />
  </>
)

/** May lie above the screens; how high is up to the style of each. */
export const Overlays = () => (
  <>
    <LayoutGate />
    <ConsentGate />
    <FirstRunPermissions />
    <UpdateGate />
    <CallOverlay />
    <CallRoot />
    <FeedbackTool />
    <FilmingOverlay />
  </>
)
