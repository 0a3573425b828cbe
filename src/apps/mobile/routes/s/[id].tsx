import { NotYetScreen } from '../../src/shell/NotYetScreen'

export default function SurfaceScreen() {
  return <NotYetScreen name={{ en: 'Surface', ru: 'Поверхность' }} />
}
