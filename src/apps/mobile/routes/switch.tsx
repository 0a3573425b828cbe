export { SwitchScreen as default } from '../src/shell/SwitchScreen'
