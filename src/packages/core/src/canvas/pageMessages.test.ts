/*
 * Checks the limits on voice messages that come from the canvas page, by web view or by window
 * message, and the script that carries a command to it.
 */
import { canvasVoiceMessage, mobileCanvasCommandScript, nativeCanvasVoiceMessage } from './pageMessages'

const ORIGIN = 'https://app.example'
const state = { type: 'crv:mobile-canvas-voice', active: true, phase: 'listening', level: 0.5, error: null }
const heard = (change: object, address = `${ORIGIN}/canvas-mobile`) =>
  nativeCanvasVoiceMessage(JSON.stringify({ ...state, ...change }), address, ORIGIN)

// Level and error length are tried on both sides of their limits. JSON drops an undefined error,
// so that case stands for a missing field.
test.each([
  [{ level: 0 }, true],
  [{ level: 1 }, true],
  [{ level: -0.01 }, false],
  [{ level: 1.01 }, false],
  [{ level: '1' }, false],
  [{ error: 'x'.repeat(2000) }, true],
  [{ error: 'x'.repeat(2001) }, false],
  [{ error: undefined }, false],
  [{ phase: 'singing' }, false],
  [{ type: 'other' }, false],
])('voice state %#', (change, passes) => {
  expect(heard(change)).toEqual(passes ? { ...state, ...change } : null)
})

test('a message counts up to 4096 characters, without its other fields, and from the own origin only', () => {
  // The padding that fills the message to exactly 4096 characters; one more must fail.
  const room = 4096 - JSON.stringify({ ...state, pad: '' }).length
  expect(heard({ pad: 'x'.repeat(room) })).toEqual(state)
  expect(heard({ pad: 'x'.repeat(room + 1) })).toBeNull()
  // The first address begins with the text of the expected origin but parses to another one, and
  // the second does not parse.
  for (const address of [`${ORIGIN}.evil.example/`, 'nonsense']) expect(heard({}, address)).toBeNull()

  const event = { source: {}, origin: ORIGIN, data: state }
  expect(canvasVoiceMessage(event, event.source, ORIGIN)).toEqual(state)
  expect(canvasVoiceMessage(event, {}, ORIGIN)).toBeNull()
  // Two null sources are equal, so equality alone must not let the event through.
  expect(canvasVoiceMessage({ ...event, source: null }, null, ORIGIN)).toBeNull()
})

test('a command reaches the page as a message of its own window, whatever its action holds', () => {
  const window = { location: { origin: ORIGIN }, dispatchEvent: jest.fn() }
  const action = { say: "'}); alert(1) //\n" }
  class Message {
    constructor(type: string, init: object) {
      Object.assign(this, { type }, init)
    }
  }
  // Running the script with its two globals passed in shows that quotes and line breaks in the
  // action stay data.
  new Function('window', 'MessageEvent', mobileCanvasCommandScript(action))(window, Message)
  const data = { type: 'crv:mobile-canvas-command', action }
  expect(window.dispatchEvent).toHaveBeenCalledWith({ type: 'message', data, source: window, origin: ORIGIN })
})
