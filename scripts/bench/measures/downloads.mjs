import { stretchRow } from '../stretchRow.mjs'
import { runWithoutJit } from '../withoutJit.mjs'

const DEVICE = 'answerDevice.mjs'

/** Answers whose length is not told, as all that travel compressed: the phone decodes them in a script. */
export default async function downloads() {
  const { text, runs } = await runWithoutJit('answerWork.mjs', {
    'expo/fetch': DEVICE,
    'react-native': DEVICE,
  })
  const row = (name, [small, large], smallName) => stretchRow(name, { small, large, smallName })
  return [
    row('Receiving 1 MB of Russian text', text, '10 KB'),
    row('Receiving 2000 runs of agents', runs, '20 runs'),
  ]
}
