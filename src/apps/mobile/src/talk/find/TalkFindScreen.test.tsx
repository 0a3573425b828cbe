/*
 * Drives the search screen from typed letters to the request, the drawn hits and the navigation,
 * with a fake service, router and talk hub. Time is faked as well, so the typing pause can be
 * tested to the millisecond.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { router } from 'expo-router'
import { draw } from '../../testing/draw'
import { setRoute } from '../../testing/fakeRouter'
import { fakeService } from '../../testing/fakeService'
import { startTalk, talkHub } from '../../testing/fakeTalk'
import { useTalk } from '../talkStore'
import { TalkFindScreen } from './TalkFindScreen'

/**
 * The two control characters enclose the matched word. The sender 'me' is drawn as "You", and
 * parentId adds the thread mark to the title.
 */
const hits = [
  {
    conversationId: 'far',
    messageId: 'm1',
    parentId: 'm0',
    sentAt: 1,
    snippet: 'at \u0002dusk\u0003',
    from: 'me',
  },
]

async function type(text: string, thenMs: number) {
  fireEvent.changeText(screen.getByLabelText('Search messages'), text)
  // The async form also lets promises settle, so the answer is drawn before the next check.
  await act(() => jest.advanceTimersByTimeAsync(thenMs))
}

beforeEach(() => {
  jest.useFakeTimers()
  startTalk()
  draw(<TalkFindScreen />)
})
afterEach(() => jest.useRealTimers())

test('one search runs when the typing rests; its hits stay under the conversation and go with the screen', async () => {
  fakeService.on('/api/talk/search', { body: { hits, more: true } })
  // One millisecond short of the pause: the next text cancels this timer, so 'du' is never sent.
  await type('du', 299)
  await type(' dusk & ', 300)
  expect(fakeService.sent()).toMatchObject([{ line: 'GET /api/talk/search?q=dusk%20%26' }])
  for (const words of ['Found 1+', 'Teammate · in a thread', 'You']) screen.getByText(words)
  fireEvent.press(screen.getByText('dusk'))
  expect(router.navigate).toHaveBeenCalledWith('/talk/far')
  // Losing the focus must keep the hits; unmounting empties the search.
  act(() => setRoute({ focused: false }))
  expect(useTalk.getState().search.hits).toHaveLength(1)
  screen.unmount()
  expect(useTalk.getState().search).toMatchObject({ query: '', hits: [] })
})

test('a failed search says so and the next letter tries again; without a socket a hit opens nothing', async () => {
  fakeService.on('/api/talk/search', { status: 503 }, { body: { hits } })
  await type('dus', 300)
  screen.getByText(/The search did not answer/)
  await type('dusk', 300)
  talkHub.drops()
  fireEvent.press(screen.getByText('dusk'))
  expect(router.navigate).not.toHaveBeenCalled()
})
