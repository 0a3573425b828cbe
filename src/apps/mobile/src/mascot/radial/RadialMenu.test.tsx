/*
 * Checks the ring's geometry with plain numbers, then the order of callbacks and the default tools
 * on a drawn menu.
 */
import { fireEvent, screen } from '@testing-library/react-native'
import { draw } from '../../testing/draw'
import { RadialMenu } from './RadialMenu'
import { ringLayout } from './ringLayout'

test('the tools stand on a half ring from left to right, which stops growing in a large window', () => {
  const rounded = (count: number) =>
    ringLayout(400, 800, count).points.map(({ x, y }) => `${Math.round(x)},${Math.round(y)}`)
  // Here r is 0.39 * 400 = 156 and cy is 800 - 208 = 592, so the ends stand at 200 ± 156 and the
  // top at 592 - 156 = 436.
  expect(rounded(5)).toEqual(['44,592', '90,482', '200,436', '310,482', '356,592'])
  // A single tool takes the left end, not the top.
  expect(rounded(1)).toEqual(['44,592'])
  // Both caps apply: 390 is cut to 168, and 312 to 220.
  expect(ringLayout(1000, 1200, 5)).toMatchObject({ cx: 500, cy: 980, r: 168 })
})

test('a tool closes the menu before it acts; a press beside the tools only closes it', () => {
  const heard: string[] = []
  const items = [{ id: 'a', label: 'Build', icon: 'code', onSelect: () => heard.push('build') }] as const
  draw(<RadialMenu items={items} onDismiss={() => heard.push('dismiss')} />)
  fireEvent.press(screen.getByLabelText('Build'))
  fireEvent.press(screen.getByLabelText('Dismiss'))
  expect(heard).toEqual(['dismiss', 'build', 'dismiss'])
})

test('without items it offers the five usual tools', () => {
  draw(<RadialMenu onDismiss={() => {}} />)
  for (const label of ['Run', 'Ask', 'Blocks', 'Deleg.', 'Code'])
    expect(screen.getByLabelText(label)).toBeTruthy()
})
