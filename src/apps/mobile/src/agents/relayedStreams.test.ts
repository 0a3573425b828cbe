/*
 * Feeds event-stream bodies and bare statuses through `fakeService` and compares what the handlers
 * of a run's stream and of a session's page stream hear. All callbacks of a stream write to one
 * array, so content, order and the kind of ending are checked together.
 */
import { waitFor } from '@testing-library/react-native'
import { fakeService } from '../testing/fakeService'
import { openRunEvents } from './runEvents'
import { openThreadEvents } from './threadPages'

/**
 * Only the first space parts name from data: `line {}` becomes `event: line` and `data: {}`.
 */
const events = (...pairs: string[]) => ({
  body: pairs.map((pair) => `event: ${pair.replace(' ', '\ndata: ')}\n\n`).join(''),
})

// `line late` goes unheard because `done` has closed the stream before it.
test.each([
  [events('line "a"', 'line {}', 'done "succeeded"', 'line late'), ['a', '{}', 'done succeeded']],
  [events('line a'), ['a', 'stream closed before the run finished']],
  [events('stream_error {"message":""}'), ['stream lost on the way from the machine']],
  [{ status: 405 }, ['missing']],
  [{ status: 500 }, ['stream error (500)']],
])("a run's stream ends once: %j", async (answer, told) => {
  fakeService.on('/api/nodes/n/runs/r/events', answer)
  const heard: string[] = []
  const hear = (text: string) => heard.push(text)
  openRunEvents('n', 'r', {
    onLine: hear,
    onError: hear,
    onDone: (status) => hear(`done ${status}`),
    onMissing: () => hear('missing'),
  })
  await waitFor(() => expect(heard).toEqual(told))
})

// The cursor starts at 4. `{}` names no next and stays at 4, `no` is not JSON and is skipped, then
// 9 is taken. The close after that is `broken` because pages came; without one it is `missing`.
test.each([
  [events('page {}', 'page no', 'page {"next":9}'), [4, 9, 'broken']],
  [events(), ['missing']],
  [events('stream_error {}'), ['broken']],
  [{ status: 404 }, ['missing']],
  ['offline' as const, ['broken']],
])('a stream of pages says whether to try again: %j', async (answer, told) => {
  fakeService.on('/api/nodes/n/workspaces/w/sessions/s/transcript/events?after=4', answer)
  const heard: unknown[] = []
  openThreadEvents('n', 'w', 's', 4, {
    onPage: ({ next }) => heard.push(next),
    onDown: (why) => heard.push(why),
  })
  await waitFor(() => expect(heard).toEqual(told))
})
