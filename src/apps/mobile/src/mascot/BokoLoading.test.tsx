/*
 * Counts calls of `withSequence` to see that one figure hops. The flag behind this lives in the
 * module, so neither a second figure nor one drawn after the first is gone may start another.
 */
import { render } from '@testing-library/react-native'
import * as Reanimated from 'react-native-reanimated'
import { ThemeProvider } from '../theme/ThemeProvider'
import { BokoLoading } from './BokoLoading'

jest.unmock('../theme/still')

test('only the first loading figure of a run hops', () => {
  const hop = jest.spyOn(Reanimated, 'withSequence')
  const first = render(<BokoLoading />, { wrapper: ThemeProvider })
  expect(hop).toHaveBeenCalledTimes(1)
  render(<BokoLoading />, { wrapper: ThemeProvider })
  first.unmount()
  render(<BokoLoading />, { wrapper: ThemeProvider })
  expect(hop).toHaveBeenCalledTimes(1)
})
