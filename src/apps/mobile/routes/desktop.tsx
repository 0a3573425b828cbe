export { DesktopScreen as default } from '../src/shell/desktop/DesktopScreen'
