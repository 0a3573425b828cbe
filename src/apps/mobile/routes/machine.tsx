export { MachineScreen as default } from '../src/machines/MachineScreen'
