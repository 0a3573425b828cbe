/*
 * Walks the screen through one model's life against faked storage: a failed download, a good one,
 * choosing it for the chat, and deletion. The steps build on each other, so their order matters.
 * The chat is a set of mocks that record calls without changing its values.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react-native'
import { router } from 'expo-router'
import { draw } from '../testing/draw'
import { fakeModels } from '../testing/fakeModels'
import { LocalModelsScreen } from './LocalModelsScreen'
import { refreshLocalModels } from './localLLM'

const SMALL = 'qwen-0.5b-q4'
const card = (id: string) => within(screen.getByTestId(`model-${id}`))
const press = (testID: string) => act(async () => fireEvent.press(screen.getByTestId(testID)))

test('a model that fits is downloaded, used and deleted; a failure is told until the next try', async () => {
  // Set before the refresh and the first draw, because the screen reads the free space when it
  // mounts.
  Object.assign(fakeModels, { memory: 8589934592, freeBytes: 2e9 })
  await refreshLocalModels()
  const chat = { target: 'cloud', phoneModel: '', setTarget: jest.fn(), setPhoneModel: jest.fn() }
  draw(<LocalModelsScreen chat={chat} />)
  expect(screen.getByText('Corvane built-in list')).toBeTruthy()
  expect(card('qwen3.5-2b').getByText('for you')).toBeTruthy()
  expect(card('qwen3.5-4b').getByText('needs 2.4 GB more')).toBeTruthy()
  expect(card('qwen-3b-q4').getByText('needs 0.3 GB more free space')).toBeTruthy()
  expect(screen.getByTestId('get-qwen-3b-q4')).toBeDisabled()

  // The first try runs before `serve` is replaced and is expected to fail.
  await press(`get-${SMALL}`)
  await screen.findByText(/The download did not finish/)

  // Holds the download open until the test calls `end`, so that the state in between can be
  // checked.
  let end = (_: { size: number }) => {}
  fakeModels.serve = () => new Promise((resolve) => (end = resolve))
  await press(`get-${SMALL}`)
  await card(SMALL).findByText('0%')
  expect(screen.queryByText(/The download did not finish/)).toBeNull()
  // While one download runs, another model cannot be fetched.
  expect(screen.getByTestId('get-qwen3.5-2b')).toBeDisabled()
  // Changed before the download ends, to prove that its end makes the screen read the free space
  // again.
  fakeModels.freeBytes = 1.6e9
  await act(async () => end({ size: 4e8 }))
  await screen.findByText('1.6 GB free')
  expect(chat.setPhoneModel).toHaveBeenLastCalledWith(SMALL)
  // Downloading picks the model but leaves the chat where it runs; only using it switches the
  // target.
  expect(chat.setTarget).not.toHaveBeenCalled()

  await press(`use-${SMALL}`)
  expect(chat.setTarget).toHaveBeenCalledWith('phone')
  expect(router.back).toHaveBeenCalled()
  // The mocks change nothing themselves, so the new choice is handed in as props.
  screen.rerender(<LocalModelsScreen chat={{ ...chat, target: 'phone', phoneModel: SMALL }} />)
  expect(screen.getByRole('button', { name: 'Answers in chat' })).toBeDisabled()

  await press(`delete-${SMALL}`)
  // The first press only asks for confirmation; the file is still there.
  expect(fakeModels.files.size).toBe(1)
  // Takes a moment to work, or the second tap of a double tap would delete the model.
  await waitFor(async () => {
    await press(`delete-confirm-${SMALL}`)
    expect(screen.queryByTestId(`delete-confirm-${SMALL}`)).not.toBeOnTheScreen()
  })
  await screen.findByTestId(`get-${SMALL}`)
  expect(fakeModels.files.size).toBe(0)
})
