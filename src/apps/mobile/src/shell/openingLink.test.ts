import { Linking } from 'react-native'
import { redirectSystemPath } from '../../routes/+native-intent'

test('the link that opened the window is followed also when Android names it late', async () => {
  // What the router takes when it was told of no link in time.
  const path = 'corvane:///'
  jest
    .spyOn(Linking, 'getInitialURL')
    .mockResolvedValueOnce('corvane://expo-sharing')
    .mockResolvedValueOnce(null)
  expect(await redirectSystemPath({ path, initial: true })).toBe('/capture?incoming=1')
  expect(await redirectSystemPath({ path, initial: true })).toBe(path)
})
