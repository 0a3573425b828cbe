/*
 * Checks that what a person types into a link's detail yields to the service's copy only once the
 * two agree. Each test draws the detail, types, then rerenders it with other link data, as a
 * refresh of the lists would. The second test also presses save and reads the request that was
 * sent. Its own person and link id keep it apart from what the first one typed.
 */
import type { SavedLink } from '@corvane/core/capture/savedLinks'
import { fireEvent, screen } from '@testing-library/react-native'
import { draw } from '../../testing/draw'
import { signInAs } from '../../testing/fakePerson'
import { fakeService } from '../../testing/fakeService'
import { openCollection } from './collection'
import { LinkDetail } from './LinkDetail'

const LINK = {
  id: '1',
  url: 'https://tea.example',
  tags: ['tea'],
  files: [],
  note: 'old',
} as unknown as SavedLink

test('a note that is not saved outlives the detail; a saved one gives way to what another device writes', () => {
  signInAs()
  const collection = openCollection('anna@example.com', String)
  const detail = (note: string) => (
    <LinkDetail link={{ ...LINK, note }} token={null} collection={collection} onClose={() => {}} />
  )
  const { unmount } = draw(detail('old'))
  fireEvent.changeText(screen.getByDisplayValue('old'), 'new')
  unmount()
  const { rerender } = draw(detail('old'))
  // The first row differs from the typed 'new', so that stays. The second equals it, which ends
  // the change, so 'newer' can then show.
  for (const [there, shown] of [
    ['from the computer', 'new'],
    ['new', 'new'],
    ['newer', 'newer'],
  ] as const) {
    rerender(detail(there))
    screen.getByDisplayValue(shown)
  }
})

test('saved tags give way to what another device writes, however they were typed; what is typed after the press stays', () => {
  signInAs({ email: 'ben@example.com' })
  const collection = openCollection('ben@example.com', String)
  const detail = (...tags: string[]) => (
    <LinkDetail link={{ ...LINK, id: '2', tags }} token={null} collection={collection} onClose={() => {}} />
  )
  const { rerender } = draw(detail('tea'))
  const saveTyped = (text: string) => {
    fireEvent.changeText(screen.getByLabelText('Tags'), text)
    fireEvent.press(screen.getByRole('button', { name: 'Save tags and note' }))
  }
  // Splitting gives ' tea', '', 'menu ' and ' '; trimming and dropping the empty ones leaves two
  // tags.
  saveTyped(' tea,,menu , ')
  expect(fakeService.sent('PATCH /api/saved-links/2')[0]?.body).toEqual({
    tags: ['tea', 'menu'],
    note: 'old',
  })
  rerender(detail('tea', 'menu'))
  rerender(detail('tea', 'menu', 'till'))
  screen.getByDisplayValue('tea, menu, till')

  // The press stores 'tea', but the field holds 'tea, ' by the time 'tea' comes back. The two
  // differ, so the typed comma survives.
  saveTyped('tea')
  fireEvent.changeText(screen.getByLabelText('Tags'), 'tea, ')
  rerender(detail('tea'))
  screen.getByDisplayValue('tea, ')
})
