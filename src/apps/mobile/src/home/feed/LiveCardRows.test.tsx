/*
 * Presses a row, puts a new one in its place and checks that the next press is ignored at first
 * but opens the new row after a while.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'
import { draw } from '../../testing/draw'
import { LiveCardRows } from './LiveCardRows'
import type { LiveRow } from './liveRows'

const row = (id: string): LiveRow => ({
  kind: 'run',
  key: id,
  tone: 'live',
  href: `/${id}`,
  name: id,
  status: 'running',
  at: 0,
})

test('a tap on a row does not open the one that has just come in its place', async () => {
  const press = (name: RegExp) => fireEvent.press(screen.getByRole('button', { name }))
  draw(<LiveCardRows rows={[row('old')]} now={0} />)
  press(/^old/)
  expect(router.navigate).toHaveBeenLastCalledWith('/old')
  screen.rerender(<LiveCardRows rows={[row('new'), row('old')]} now={0} />)
  press(/^new/)
  expect(router.navigate).toHaveBeenCalledTimes(1)
  // Each try presses again, so the test goes on as soon as presses count and need not know how
  // long they are held back.
  await waitFor(() => {
    press(/^new/)
    expect(router.navigate).toHaveBeenLastCalledWith('/new')
  })
})
