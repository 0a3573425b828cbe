// How the web front ends offer to be put on the home screen. The phone app uses none of it.

export { APP_ORIGIN, MOBILE_ORIGIN } from '../origins'
export { mountInstallBanner } from './banner'
export { INSTALL_CSS } from './bannerStyles'
export { createInstallController, DISMISS_DAYS } from './controller'
export { detectDevice, formFactor, isIOS, isIOSSafari, isStandalone } from './device'
export { copyFor, decideInstall, targetFor } from './plan'
