// How the web front ends offer to be put on the home screen. The phone app uses none of it.

export { mountInstallBanner } from './banner'
export { INSTALL_CSS } from './bannerStyles'
export { createInstallController, DISMISS_DAYS } from './controller'
export { detectDevice, formFactor, isIOS, isIOSSafari, isStandalone } from './device'
export { APP_ORIGIN, copyFor, decideInstall, MOBILE_ORIGIN, targetFor } from './plan'
