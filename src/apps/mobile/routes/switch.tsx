export { SwitchScreen as default } from '../src/shell/switcher/SwitchScreen'
