import { act, renderHook } from '@testing-library/react-native'
import { BLANK_CALL } from '../calls/callState'
import { useCall } from '../calls/callStore'
import { createComposer } from '../notes/composer/composer'
import { draw } from '../testing/draw'
import { fakeAudio } from '../testing/fakeAudio'
import { signInAs } from '../testing/fakePerson'
import { fakeService } from '../testing/fakeService'
import { ClipPlayer } from './answers/clipPlayer'
import { createConversation } from './handsFree/conversation'
import { createListening } from './listen/listening'
import { PhoneVoiceSync } from './PhoneVoiceSync'
import { __resetPhoneMute } from './phoneMute'
import type { ScenePhoto } from './show/scenePhoto'
import { useScene } from './show/useScene'

const pass = (ms = 0) => act(() => jest.advanceTimersByTimeAsync(ms))

beforeEach(() => {
  jest.useFakeTimers()
  __resetPhoneMute()
  useCall.setState({ call: BLANK_CALL })
  signInAs()
})
afterEach(() => jest.useRealTimers())

test.each<[string, () => unknown]>([
  ['a hands-free conversation', () => createConversation().start()],
  ['holding to talk', () => createListening().open()],
  [
    'a voice note',
    async () => {
      const composer = createComposer({
        owner: 'anna@example.com',
        local: false,
        t: (key) => key,
        onSavedToCloud() {},
      })
      composer.open()
      await pass()
      void composer.recordVoice()
    },
  ],
  ['the answer to a photo', () => renderHook(useScene).result.current.send({} as ScenePhoto, '', 'en')],
  ['a call', () => useCall.setState({ call: { ...BLANK_CALL, phase: 'accepting' } })],
])('what is read aloud, or is about to be, is silent once %s begins', async (_, begin) => {
  fakeService.on('/api/profile/voice', { body: {} })
  draw(<PhoneVoiceSync />)
  const player = new ClipPlayer()
  for (const text of ['One.', 'Two.']) player.enqueue({ text, voice: null, voiceType: null, language: null })
  await begin()
  await pass(10)
  expect(player.busy).toBe(false)
  expect(fakeAudio.readings.map(({ text }) => text)).toEqual(['One.'])
})
