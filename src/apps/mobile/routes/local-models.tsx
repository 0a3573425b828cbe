import { LocalModelsScreen } from '../src/models/LocalModelsScreen'
import { useChatExecution } from '../src/where/chatExecution'

export default function LocalModelsRoute() {
  return <LocalModelsScreen chat={useChatExecution()} />
}
