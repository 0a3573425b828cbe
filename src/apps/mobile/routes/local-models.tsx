/*
 * Passes the local models screen everything that the chat execution hook returns.
 */
import { useChatExecution } from '../src/chatTarget/chatExecution'
import { LocalModelsScreen } from '../src/models/LocalModelsScreen'

export default function LocalModelsRoute() {
  return <LocalModelsScreen chat={useChatExecution()} />
}
