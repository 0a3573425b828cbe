export { ListenOverlayScreen as default } from '../src/voice/listen/ListenOverlayScreen'
