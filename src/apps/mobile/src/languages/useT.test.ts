/*
 * Checks the lookup of texts for each language, directly and through the hook that screens use,
 * where a change of language must bring new texts.
 */
import { act, renderHook } from '@testing-library/react-native'
import { type StringKey, setLang, t, useT } from './useT'

test('a text without a Russian form stays English, and so does every other language', () => {
  expect([t('ui.back', 'ru'), t('ui.back', 'en'), t('ui.back', 'de')]).toEqual(['Назад', 'Back', 'Back'])
  expect(t('tab.home', 'ru')).toBe('Home')
})

test('a key outside the table is an error, never a text', () => {
  expect(() => t('ui.nowhere' as StringKey, 'en')).toThrow('ui.nowhere')
  // Plain objects inherit `toString`, so a simple `in` check would let this key through.
  expect(() => t('toString' as StringKey, 'en')).toThrow('toString')
})

test('a screen gets the same function until the language changes', () => {
  const { result, rerender } = renderHook(useT)
  const before = result.current
  rerender({})
  expect(result.current).toBe(before)
  act(() => setLang('ru'))
  expect(result.current('ui.close')).toBe('Закрыть')
})
