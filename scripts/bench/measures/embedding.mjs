import { runWithoutJit } from '../withoutJit.mjs'

const AIM_MS = 50
const DEVICE = 'embeddingDevice.mjs'

/** What the app adds to the model's own work while a book gets its vectors, for a small book and a large one. */
export default async function embedding() {
  const [small, large] = await runWithoutJit('embeddingWork.mjs', {
    'platform/models/engine': DEVICE,
    'platform/models/modelFiles': DEVICE,
    'react-native': DEVICE,
    'expo-constants': DEVICE,
  })
  const aim = Math.max(AIM_MS, 3 * small.heldMs)
  const megabytes = ({ written }) => `${(written / 1e6).toFixed(1)} MB`
  return [
    [
      `Embedding a book of ${large.passages} passages, without a JIT: the longest stretch`,
      `${large.heldMs.toFixed(0)} ms`,
      `${large.heldMs > aim ? 'MISSED: ' : ''}aim ${aim.toFixed(0)} ms; ${small.passages} passages: ${small.heldMs.toFixed(0)} ms`,
    ],
    ['Written to the device for it', megabytes(large), `${small.passages} passages: ${megabytes(small)}`],
  ]
}
