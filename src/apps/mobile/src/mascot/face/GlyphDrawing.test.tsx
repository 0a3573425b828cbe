/*
 * Checks where the drawn characters land, and that nothing is rendered when none is needed.
 */
import { render, screen } from '@testing-library/react-native'
import { G } from 'react-native-svg'
import { GlyphDrawing } from './GlyphDrawing'

const draw = (text: string) =>
  render(<GlyphDrawing text={text} size={100} fontSize={40} tracking={-0.06} color="#442600" />)

test('the characters that the font lacks stand in their places around the middle', () => {
  draw('♥_♥')
  // Groups without a transform drop out. The underscore gets no drawing but still takes a cell:
  // -840 + 2 * 540 = 240.
  const places = screen.UNSAFE_getAllByType(G).flatMap(({ props }) => props.transform ?? [])
  // Cells of 540 units, each letter 600 wide.
  expect(places).toEqual(['translate(-840 0)', 'translate(240 0)'])
})

test('a face that the font can write needs no drawing', () => {
  draw('^_^')
  expect(screen.toJSON()).toBeNull()
})
