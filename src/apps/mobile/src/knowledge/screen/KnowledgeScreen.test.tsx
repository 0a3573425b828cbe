/*
 * Drives the knowledge screen through its visible controls, over fake storage, models, router and
 * file picker. The library outlives a single test, so it is emptied before each one, and a test
 * then adds what it needs and draws the screen. The fakes are set up just before the press that
 * meets them, which makes the order of lines inside a test matter.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'
import { pickDocument } from '../../platform/media/pickers'
import { draw } from '../../testing/draw'
import { fakeModels } from '../../testing/fakeModels'
import { setRoute } from '../../testing/fakeRouter'
import { fakeDocuments } from '../../testing/fakeStores'
import { addNote } from '../adding'
import { removeDoc, useKnowledge } from '../knowledgeStore'
import { KnowledgeScreen } from './KnowledgeScreen'

const onChooseModel = jest.fn()
const button = (name: string | RegExp) => screen.getByRole('button', { name })
/**
 * The async `act` lets promises started by the press settle before the next check. A string has to
 * match the whole name, so 'Download' does not also find 'Download a chat model'.
 */
const press = (name: string | RegExp) => act(async () => fireEvent.press(button(name)))

/**
 * The empty `act` gives the work started by the mount effects a chance to finish before a test
 * looks at the screen.
 */
async function show() {
  draw(<KnowledgeScreen onChooseModel={onChooseModel} />)
  await act(async () => {})
}

beforeEach(() => Promise.all(useKnowledge.getState().docs.map(({ id }) => removeDoc(id))))

test('the buttons are locked while a note is saved, and what is typed meanwhile stays', async () => {
  await show()
  const field = screen.getByLabelText('A note for BOKO to remember')
  fireEvent.changeText(field, 'Gate code 4711')
  // With the write held back, the save stays pending long enough to type more and to see the
  // locked button.
  const release = fakeDocuments.hold('write')
  await press('Save note')
  fireEvent.changeText(field, 'Gate code 4711 Milk')
  await screen.findByText('Indexing Gate code 4711…')
  expect(button(/Add a book/)).toBeDisabled()
  release()
  await screen.findByText('Added. BOKO can answer from it now.')
  expect(field).toHaveDisplayValue('Milk')
  expect(screen.getByText('note · 1 KB · 1 passages · ready for search')).toBeTruthy()

  // The first press only asks for confirmation, so the document must still be there.
  await press('Delete')
  expect(useKnowledge.getState().docs).toHaveLength(1)
  // Takes a moment to work, or the second tap of a double tap would delete the note.
  await waitFor(async () => {
    // Press and check are retried together, because a press that comes too early does nothing.
    await press('Delete')
    expect(screen.getByText(/^Nothing here yet/)).toBeTruthy()
  })
})

test('a search is repeated when a document comes, and its hit opens the passage', async () => {
  await addNote('Coffee')
  await show()
  fireEvent.changeText(screen.getByLabelText('Search my knowledge'), 'dragons')
  await screen.findByText('Nothing found in your knowledge.')
  // `tokenize` cuts words to five characters, so 'dragons' and 'dragon' both become 'drago' and
  // the waiting query matches.
  const doc = await act(() => addNote('A dragon sleeps', 'Tales'))
  fireEvent.press(await screen.findByRole('link', { name: /Tales/ }))
  expect(router.push).toHaveBeenCalledWith(`/knowledge?doc=${doc}&ord=0`)

  act(() => setRoute({ params: { doc, ord: '0' } }))
  await screen.findByText('A dragon sleeps')
  // `Number('x')` is NaN, which finds no chunk, so `passage` gives null and the screen shows its
  // message.
  act(() => setRoute({ params: { doc, ord: 'x' } }))
  await screen.findByText('This passage is no longer on the phone.')
})

test('a refused file and a failing picker are told', async () => {
  await show()
  jest.mocked(pickDocument).mockResolvedValueOnce({ name: 'a.pdf', uri: 'a', size: 1, mimeType: null })
  await press(/Add a book/)
  await screen.findByText('PDF is not supported yet, use EPUB or TXT.')
  // This is no `KnowledgeError`, so its message is dropped and it is told as 'unreadable'.
  jest.mocked(pickDocument).mockRejectedValueOnce(new Error('no picker'))
  await press(/Add a book/)
  await screen.findByText('Could not read this file. Try another copy of it.')
})

test('the flight card gets the recommended model, and tells when the other one fails', async () => {
  await show()
  await press('Download')
  await screen.findByText('Meaning search paused. Word search keeps working.')
  // A promise that never settles keeps the download at 0%, so the locked button can be checked.
  fakeModels.serve = () => new Promise(() => {})
  await press('Download a chat model')
  expect(await screen.findByRole('button', { name: 'Downloading 0%' })).toBeDisabled()
  expect(onChooseModel).toHaveBeenCalledWith('qwen3.5-0.8b')
})
