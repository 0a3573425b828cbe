import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function ProfileScreen() {
  return <NotYetScreen name="profile.title" />
}
