import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function BufferScreen() {
  return <NotYetScreen name={{ en: 'Buffer', ru: 'Буфер' }} />
}
