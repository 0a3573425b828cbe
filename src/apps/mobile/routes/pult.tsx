import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function PultScreen() {
  return <NotYetScreen name={{ en: 'Pult', ru: 'Пульт' }} />
}
