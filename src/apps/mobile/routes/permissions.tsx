import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function PermissionsScreen() {
  return <NotYetScreen name={{ en: 'Permissions', ru: 'Разрешения' }} />
}
