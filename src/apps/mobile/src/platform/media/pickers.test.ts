import { launchImageLibraryAsync } from 'expo-image-picker'

jest.mock('expo-image-picker', () => ({
  ...jest.requireActual('expo-image-picker'),
  launchImageLibraryAsync: jest.fn(),
}))
const { pickMedia } = jest.requireActual<typeof import('./pickers')>('./pickers')

test.each([
  ['a screenshot that was compressed', 'image/png', '/9j/4AAQSkZJRg==', 'image/jpeg'],
  ['a HEIC photo that was compressed', 'image/heic', '/9j/4AAQSkZJRg==', 'image/jpeg'],
  ['a PNG that was left as it is', 'image/png', 'iVBORw0KGgo=', 'image/png'],
])('%s has the type of its data', async (_, mimeType, base64, expected) => {
  const assets = [{ uri: 'file:///cache/picked', width: 1, height: 1, mimeType, base64 }]
  jest.mocked(launchImageLibraryAsync).mockResolvedValue({ canceled: false, assets })
  const [picked] = await pickMedia({ from: 'library', quality: 0.5, base64: true })
  expect(picked?.mimeType).toBe(expected)
})
