/*
 * Runs the device id module against a fake store, with a module reset in place of an app restart.
 */
import { fakeSecureStore as store } from '../testing/fakeStores'

const KEY = 'corvane.talk.device'
const settle = () => new Promise(setImmediate)

function start(): () => string {
  jest.resetModules()
  const { loadDeviceId, deviceIdNow } = require('./deviceId')
  loadDeviceId()
  return deviceIdNow
}

test('the id made in the first run names the phone in the next', async () => {
  const first = start()()
  await settle()
  const deviceIdNow = start()
  await settle()
  expect(deviceIdNow()).toBe(first)
})

test('an id asked for before the stored one is read serves this run, and does not replace it', async () => {
  // The early id is made while the record is still empty; the update then finds "m-before" and
  // keeps it.
  store.kept.set(KEY, 'm-before')
  const deviceIdNow = start()
  const early = deviceIdNow()
  await settle()
  expect([deviceIdNow(), store.kept.get(KEY)]).toEqual([early, 'm-before'])
})
