/*
 * Checks how the chat's saved choice is loaded, replaced and kept in step with the selected
 * machine, and which messages call for the computer. The store tests put a record into the fake
 * store first and then load the modules afresh, because loading is what starts the read.
 */
import { fakeSecureStore } from '../testing/fakeStores'
import { autoPrefersComputer } from './chatExecution'

/**
 * Has to equal the key in chatExecution.ts, or the prepared record is never found.
 */
const KEY = 'corvane.chat.execution.v1'
/**
 * A timer fires after the pending promise callbacks, which gives the read started on load time to
 * finish.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve))

/**
 * All three modules are required after the same reset, so they share one set of stores. A store
 * imported at the top of the file would be another instance.
 */
function start(stored: string) {
  fakeSecureStore.kept.set(KEY, stored)
  jest.resetModules()
  const execution: typeof import('./chatExecution') = require('./chatExecution')
  const { useNodeStore }: typeof import('../data/nodeStore') = require('../data/nodeStore')
  const { localLLMStore }: typeof import('../models/localLLM') = require('../models/localLLM')
  return { ...execution, selection: useNodeStore.getState, phone: localLLMStore.getState }
}

// With no record the model is the default 'sonnet'. With a record that lacks a model, it is the
// first one of the tool: 'x' falls back to 'claude', whose first is 'haiku'. Search stays on
// because only false turns it off.
test.each([
  ['null', { target: 'auto', nodeModel: 'sonnet' }],
  [
    '{"target":"robot","nodeProvider":"x","phoneModel":"x","onlineSearch":null}',
    {
      target: 'auto',
      nodeProvider: 'claude',
      nodeModel: 'haiku',
      phoneModel: 'qwen-3b-q4',
      onlineSearch: true,
    },
  ],
])('the stored %s falls back field by field', async (stored, record) => {
  const { useChatExecution } = start(stored)
  await settled()
  expect(useChatExecution.getState()).toMatchObject({ ...record, hydrated: true })
})

// Restoring sets `hydrated` before the read ends, so the late record is dropped.
test('a chat that is opened before the stored record arrives wins', async () => {
  const { restoreChatExecution, getChatExecution, phone } = start('{"target":"phone"}')
  restoreChatExecution({ target: 'cloud' })
  await settled()
  expect([getChatExecution().target, phone().active]).toEqual(['cloud', false])
})

// Deselecting is ignored; only another machine's id moves the chat.
test('a machine chosen elsewhere moves the chat and clears its workspace', async () => {
  const { selection, getChatExecution } = start('{"nodeId":"a","workspaceId":"w"}')
  await settled()
  expect(selection().selectedNodeId).toBe('a')
  selection().select(null)
  expect(getChatExecution()).toMatchObject({ nodeId: 'a', workspaceId: 'w' })
  selection().select('b')
  expect(JSON.parse(fakeSecureStore.kept.get(KEY)!)).toMatchObject({ nodeId: 'b', workspaceId: null })
})

// 'MacBook' matches because the pattern ends at 'mac' and ignores case. The last message has a
// listed verb but no listed noun.
test.each([
  ['Открой файл конфигурации', true],
  ['run the tests on my MacBook', true],
  ['почини сборку в репозитории', true],
  ['what is on my mind', false],
  ['открой окно', false],
])('%j calls for the computer: %s', (text, calls) => {
  expect(autoPrefersComputer(text)).toBe(calls)
})
