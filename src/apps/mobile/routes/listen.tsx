export { ListenOverlayScreen as default } from '../src/conversation/listen/ListenOverlayScreen'
