import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function LocalModelsScreen() {
  return <NotYetScreen name={{ en: 'Models on this phone', ru: 'Модели на телефоне' }} />
}
