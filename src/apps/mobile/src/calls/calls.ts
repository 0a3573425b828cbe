import { useSessionStore } from '../session/sessionStore'
import { CallController } from './callController'
import { callMedia } from './media/mediaAdapter'
import { callUi } from './system/callUi'
import { talkWire } from './talkWire'

let controller: CallController | null = null

/** The app's one call controller. */
export function calls(): CallController {
  controller ??= new CallController({
    ui: callUi(),
    media: callMedia(),
    wire: talkWire(),
    // A push may start the app, and rings before the session is restored.
    signedIn: () => useSessionStore.getState().status !== 'signedOut',
  })
  return controller
}
