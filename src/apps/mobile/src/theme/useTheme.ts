import { createContext, use } from 'react'
import type { Mode } from './appearance'
import type { Theme } from './buildTheme'
import type { Scheme, Skin } from './palettes'

export type { Mode } from './appearance'
export type { Theme } from './buildTheme'
export type { Scheme, Skin } from './palettes'

export interface ThemeControls {
  readonly skin: Skin
  readonly mode: Mode
  /** The scheme in force: with the mode "system" it is the device's. */
  readonly scheme: Scheme
  setSkin(skin: Skin): void
  setMode(mode: Mode): void
  toggleScheme(): void
}

export const ThemeContext = createContext<Theme | null>(null)
export const ThemeControlsContext = createContext<ThemeControls | null>(null)

/** The colours and tokens to draw with. */
export function useTheme(): Theme {
  const theme = use(ThemeContext)
  if (!theme) throw new Error('useTheme must be used within a <ThemeProvider>.')
  return theme
}

/** The person's choice of skin and mode, and its setters. */
export function useThemeControls(): ThemeControls {
  const controls = use(ThemeControlsContext)
  if (!controls) throw new Error('useThemeControls must be used within a <ThemeProvider>.')
  return controls
}
