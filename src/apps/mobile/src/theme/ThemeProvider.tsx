/*
 * Holds the choice of skin and mode, turns it into a theme and hands both down through two
 * contexts. The appearance store is the source: its value is read on render, the mode "system" is
 * resolved to the device's scheme, and `themeOf` gives the matching theme, which also colours the
 * surround. The setters write to the store, and its subscription brings the change back here.
 */
import { type ReactNode, useLayoutEffect, useState, useSyncExternalStore } from 'react'
import { useColorScheme } from 'react-native'
import { paintSurround } from '../platform/look/surround'
import { type Choice, createAppearance, type Mode } from './appearance'
import { themeOf } from './buildTheme'
import type { Scheme, Skin } from './palettes'
import { ThemeContext, type ThemeControls, ThemeControlsContext } from './useTheme'

interface ThemeProviderProps {
  children: ReactNode
  /** Both hold until a remembered or a new choice replaces them. */
  initialSkin?: Skin
  initialMode?: Mode
}

export function ThemeProvider({ children, initialSkin = 'zen', initialMode = 'system' }: ThemeProviderProps) {
  // Made once, at mount: a later change of `initialSkin` or `initialMode` has no effect.
  const [appearance] = useState(() => createAppearance({ mode: initialMode, skin: initialSkin }))
  const { mode, skin } = useSyncExternalStore(appearance.subscribe, appearance.get)
  // No answer from the device counts as dark.
  const device: Scheme = useColorScheme() === 'light' ? 'light' : 'dark'
  const schemeOf = (of: Mode): Scheme => (of === 'system' ? device : of)
  const scheme = schemeOf(mode)
  const theme = themeOf(skin, scheme)

  // Before the first paint, so that a remembered choice that is at hand is the first thing to be seen.
  useLayoutEffect(() => {
    void appearance.load()
  }, [appearance])

  useLayoutEffect(() => {
    const { scheme, bg, accentText } = theme
    paintSurround({ scheme, followsDevice: mode === 'system', background: bg, focus: accentText })
  }, [theme, mode])

  // Starts from the store's value at the time of the call, not from that of the last render, so
  // the field that is not changed keeps its newest value.
  const choose = (change: Partial<Choice>) => appearance.set({ ...appearance.get(), ...change })
  const controls: ThemeControls = {
    skin,
    mode,
    scheme,
    setSkin: (next) => choose({ skin: next }),
    setMode: (next) => choose({ mode: next }),
    // Goes by the scheme that is seen: with "system" on a dark device it sets "light", and the
    // mode no longer follows the device.
    toggleScheme: () => choose({ mode: schemeOf(appearance.get().mode) === 'light' ? 'dark' : 'light' }),
  }

  return (
    <ThemeControlsContext value={controls}>
      <ThemeContext value={theme}>{children}</ThemeContext>
    </ThemeControlsContext>
  )
}
