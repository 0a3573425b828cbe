/*
 * Runs the real `pickMedia` against a faked photo library to check how it describes a picked file.
 * The first table relies on the base64 text alone to correct the media type; the second gives no
 * base64, so type, name and size follow from the quality and the kind of asset.
 */
import { launchImageLibraryAsync } from 'expo-image-picker'

// Only the launcher is replaced: `pickMedia` still reads the package's real enums while building
// its options.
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
  // Without a `type` the asset skips the correction for compressed pictures, so only the start of
  // the base64 text can change `image/png` to `image/jpeg`.
  const assets = [{ uri: 'file:///cache/picked', width: 1, height: 1, mimeType, base64 }]
  jest.mocked(launchImageLibraryAsync).mockResolvedValue({ canceled: false, assets })
  const [picked] = await pickMedia({ from: 'library', quality: 0.5, base64: true })
  expect(picked?.mimeType).toBe(expected)
})

// Only the last extension gives way, so `a.b.heic` becomes `a.b.jpg`, and `plain` gains one. A
// compressed picture loses its size of 900, which was the original's.
test.each([
  ['a compressed HEIC photo', 0.8, 'image/heic', 'a.b.heic', ['image/jpeg', 'a.b.jpg', null]],
  ['a compressed WebP picture', 0.8, 'image/webp', 'plain', ['image/jpeg', 'plain.jpg', null]],
  ['a compressed screenshot', 0.8, 'image/png', 'a.png', ['image/png', 'a.png', null]],
  ['a HEIC photo that was left as it is', 1, 'image/heic', 'a.heic', ['image/heic', 'a.heic', 900]],
  ['a video', 0.8, 'video/webm', 'a.webm', ['video/webm', 'a.webm', 900]],
])('%s is described as the file that was written', async (_, quality, mimeType, fileName, expected) => {
  const type = mimeType.startsWith('video') ? 'video' : 'image'
  jest.mocked(launchImageLibraryAsync).mockResolvedValue({
    canceled: false,
    assets: [{ uri: 'file:///cache/picked', width: 1, height: 1, type, mimeType, fileName, fileSize: 900 }],
  })
  const [picked] = await pickMedia({ from: 'library', kinds: ['images', 'videos'], quality })
  expect([picked?.mimeType, picked?.fileName, picked?.fileSize]).toEqual(expected)
})
