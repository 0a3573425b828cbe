// What the rest of the app uses of push. The twin keeps all of it out of the web build.

export { disablePush, enablePush, type PushState, pushState } from './push'
export { onNotificationTap, wasJustTapped } from './taps'
