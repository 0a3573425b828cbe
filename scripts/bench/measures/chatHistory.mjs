import { stretchRow } from '../stretchRow.mjs'
import { runWithoutJit } from '../withoutJit.mjs'

const DEVICE = 'chatDevice.mjs'
const MODELS = 'embeddingDevice.mjs'

/** What the app's thread does for somebody with 50 KB of chats, and for somebody with 5 MB. */
export default async function chatHistory() {
  const [few, many] = await runWithoutJit('chatHistoryWork.mjs', {
    // The phone's own way to write, over a folder of this computer.
    'storage/documents': '../../src/apps/mobile/src/platform/storage/documents.ts',
    'expo-file-system': DEVICE,
    'expo-file-system/legacy': DEVICE,
    'platform/models/engine': MODELS,
    'platform/models/modelFiles': MODELS,
    'platform/locale': DEVICE,
    'look/surround': DEVICE,
    'react-native': DEVICE,
    'expo-constants': DEVICE,
  })
  const row = (name, action) =>
    stretchRow(
      name,
      { small: few[action].heldMs, large: many[action].heldMs, smallName: '50 KB' },
      `${(many[action].written / 1000).toFixed(1)} KB written`,
    )
  return [
    row('Typing 25 letters with 5 MB of chats', 'typing'),
    row('Opening the app with them', 'opening'),
    row('Leaving it with a draft', 'leaving'),
  ]
}
