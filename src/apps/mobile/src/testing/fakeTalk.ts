import type { TalkConversation, TalkMessage } from '@corvane/core/talk/frames'
import { act } from '@testing-library/react-native'
import { useTalk } from '../talk/talkStore'
import { signInAs } from './fakePerson'
import { fakeSockets } from './fakeSockets'

export const PEOPLE = [
  { userId: 'me', name: 'Me' },
  { userId: 'ann', name: 'Ann' },
  { userId: 'bo', name: 'Bo' },
]

export const conversation = (id: string, fields: Partial<TalkConversation> = {}): TalkConversation => ({
  id,
  kind: 'dm',
  title: '',
  members: ['me', 'ann'],
  lastText: '',
  lastFrom: '',
  lastAt: 0,
  unread: 0,
  ...fields,
})

/** Ann's message in "c1", unless said otherwise. */
export const message = (sentAt: number, fields: Partial<TalkMessage> = {}): TalkMessage => ({
  id: `m${sentAt}`,
  conversationId: 'c1',
  from: 'ann',
  text: `Message ${sentAt}`,
  sentAt,
  replies: 0,
  reactions: [],
  ...fields,
})

const socket = () => fakeSockets.at(-1)!

/** The hub's end of the talk socket. */
export const talkHub = {
  says: (frame: object) => act(() => socket().say(frame)),
  sendsPage: (messages: TalkMessage[], fields: object = {}) =>
    talkHub.says({ type: 'history', conversationId: 'c1', messages, more: false, ...fields }),
  /** What the app has sent since this was last asked. */
  heard: (): unknown[] =>
    socket()
      .sent.splice(0)
      .map((text) => JSON.parse(text)),
  drops: () => act(() => socket().drop()),
  /** Needs fake timers. */
  returns() {
    act(() => void jest.advanceTimersByTime(500))
    act(() => socket().open())
  },
}

/** "me" is signed in and on line, with these conversations. */
export function startTalk(...conversations: TalkConversation[]): void {
  signInAs({ orgId: 'studio' })
  const { reset, connect, setRoster } = useTalk.getState()
  reset()
  connect()
  setRoster(PEOPLE)
  useTalk.setState({ people: PEOPLE })
  socket().open()
  socket().say({ type: 'you', userId: 'me' })
  socket().say({ type: 'conversations', conversations })
  talkHub.heard()
}
