export { DevicesScreen as default } from '../src/machines/DevicesScreen'
