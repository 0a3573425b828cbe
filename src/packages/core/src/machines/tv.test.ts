/*
 * Covers the TV calls from request to sentence: the path and body sent, the reading of what comes
 * back, and the words shown for a failure. A node id sends the call through the service's proxy;
 * an empty one goes straight to the base.
 */
import { testCalls } from '../callTable'
import { type FakeAnswer, fakePeer } from '../fakePeer'
import { actOnTv, listTvs, pairTv, tvCanShow, tvText } from './tv'

const HUB = 'https://hub.example'
const sent = {
  id: 'a',
  power: 'off',
  apps: [{ id: 'x', title: 'X', icon: 'i' }, { id: 'y' }],
  inputs: [{ id: 'hdmi' }],
  note: '',
}
/**
 * What `sent` must become: the app without a title is dropped, the input without a label takes its
 * id, and the power word 'off' reads as 'error'.
 */
const tv = {
  id: 'a',
  name: 'TV',
  host: '',
  model: '',
  power: 'error',
  volume: 0,
  muted: false,
  app: '',
  apps: [sent.apps[0]],
  inputs: [{ id: 'hdmi', label: 'hdmi', connected: false }],
}

testCalls({ base: HUB, token: 't', cookies: true }, [
  [
    'GET /api/nodes/n/proxy/tv',
    (via) => listTvs(HUB, 't', 'n', via),
    { answer: { body: { tvs: [{ id: '' }, sent] } }, gives: { kind: 'ok', value: [tv] } },
  ],
  [
    'POST /tv/pair',
    (via) => pairTv(HUB, 't', ' 10.0.0.2 ', '', via),
    { sends: { host: '10.0.0.2' }, answer: { body: sent }, gives: { kind: 'ok', value: tv } },
  ],
  [
    'POST /tv/a%2Fb/act',
    (via) => actOnTv(HUB, 't', 'a/b', { mute: true }, '', via),
    { sends: { mute: true }, answer: { body: { ok: true } }, gives: { kind: 'ok', value: true } },
  ],
])

// A 404 without a code means an older build, while one with a code comes from the door itself. An
// error beside `ok: true` still counts as a failure, and `ok: 1` is not accepted as true.
test.each<[FakeAnswer, string]>([
  [{ body: { ok: 1 } }, 'Desk is not answering right now.'],
  [{ status: 404 }, 'Desk runs a build without the TV door. Update it, then try again.'],
  [{ status: 404, body: { error: 'tv_unknown' } }, 'the machine answered 404'],
  [
    { status: 403, body: { error: 'not_your_machine' } },
    'Desk belongs to whoever paired it: only they can use its TV.',
  ],
  [{ body: { ok: true, error: 'tv_asleep' } }, 'The TV is asleep or not in that network. Turn it on first.'],
  [
    { status: 502, body: { error: 'tv_unpaired' } },
    'The TV no longer accepts this machine: pair it again. (the tv does not accept the saved key)',
  ],
])('an action answered %j', async (answer, sentence) => {
  expect(tvText(await actOnTv(HUB, 't', 'a', {}, '', fakePeer(answer).transport), 'Desk')).toBe(sentence)
})

// The others lack a scheme, use one that is not for the web, or have no host.
test('a TV shows only web addresses', () => {
  expect(
    [' https://a.example/x ', 'a.example', 'file:///x', 'data:,x', 'http://'].filter(tvCanShow),
  ).toHaveLength(1)
})
