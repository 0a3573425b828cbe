export { MachineScreen as default } from '../src/machines/computer/MachineScreen'
