import { aimed } from '../aim.mjs'
import { stretchRow } from '../stretchRow.mjs'
import { runWithoutJit } from '../withoutJit.mjs'

const DEVICE = 'embeddingDevice.mjs'

/** What the app adds to the model's own work while a book gets its vectors, for a small book and a large one. */
export default async function embedding() {
  const [small, large] = await runWithoutJit('embeddingWork.mjs', {
    'platform/models/engine': DEVICE,
    'platform/models/modelFiles': DEVICE,
    'platform/storage/documents': DEVICE,
    'react-native': DEVICE,
    'expo-constants': DEVICE,
  })
  const share = (small.written / small.passages) * large.passages
  const smallName = `${small.passages} passages`
  return [
    stretchRow(`Embedding a book of ${large.passages} passages`, {
      small: small.heldMs,
      large: large.heldMs,
      smallName,
    }),
    [
      'Written to the device for it',
      ...aimed(
        large.written / 1e6,
        { atMost: (1.1 * share) / 1e6, unit: 'MB', digits: 1 },
        `by ${smallName}, its share is ${(share / 1e6).toFixed(1)}`,
      ),
    ],
  ]
}
