/*
 * Covers the single slot through which one screen hands a prompt to another: who may claim it and
 * until when, how a draft takes in a text, and how the hook sends a claimed prompt but only fills
 * in others.
 */
import { renderHook } from '@testing-library/react-native'
import { claimPrompt, draftWith, HANDOFF_TTL_MS, handPrompt, usePromptParams } from './promptHandoff'

test('a handed prompt can be claimed once, in time, and only as what it is', () => {
  handPrompt('typed', 'Hi', 0)
  expect(claimPrompt('voice', 'Hi', 1)).toBe(false)
  expect(claimPrompt('typed', 'Ho', 1)).toBe(false)
  // The two refused claims left the slot untouched, and an age of exactly the limit still counts
  // as fresh.
  expect(claimPrompt('typed', 'Hi', HANDOFF_TTL_MS)).toBe(true)
  expect(claimPrompt('typed', 'Hi', HANDOFF_TTL_MS)).toBe(false)
  handPrompt('typed', 'Hi', 0)
  expect(claimPrompt('typed', 'Hi', HANDOFF_TTL_MS + 1)).toBe(false)
})

test.each([
  ['say hi  ', 'hi', 'say hi  '],
  [' say ', ' hi ', 'say hi'],
  ['  ', 'hi', 'hi'],
  ['say ', ' ', 'say '],
])('the draft %j with %j added is %j', (draft, text, result) => expect(draftWith(draft, text)).toBe(result))

test('a route sends only what was handed over, and acts once on each text', () => {
  const did: string[] = []
  const note = (what: string) => (text: string) => void did.push(`${what} ${text}`)
  const chat = { send: note('send'), sendVoice: note('say'), fill: note('fill'), clear: note('clear') }
  const { rerender } = renderHook(
    (params: { q?: string; ask?: string }) => usePromptParams({ ...chat, ...params }),
    {
      initialProps: {},
    },
  )
  const came = (params: { q?: string; ask?: string }) => {
    did.length = 0
    rerender(params)
    return did
  }
  handPrompt('typed', 'Hi')
  // A typed prompt is no match for `ask`, so it is only filled in and stays handed over for `q`
  // below.
  expect(came({ ask: 'Hi' })).toEqual(['clear ask', 'fill Hi'])
  expect(came({ q: 'Hi' })).toEqual(['clear q', 'send Hi'])
  expect(came({ q: 'Hi' })).toEqual([])
  expect(came({})).toEqual([])
  // The empty render lets the same text act again, but its handoff was used up by the first send.
  expect(came({ q: 'Hi' })).toEqual(['clear q', 'fill Hi'])
  handPrompt('voice', 'Ho')
  expect(came({ ask: 'Ho' })).toEqual(['clear ask', 'say Ho'])
})
