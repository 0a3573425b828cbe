import { NotYetScreen } from '../../src/shell/NotYetScreen'

export default function BokoScreen() {
  return <NotYetScreen name="pet.title" />
}
