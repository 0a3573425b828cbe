import { flatten } from './flatten'
import { colors, type Palette, type Scheme, type Skin } from './palettes'
import { motion, radii, spacing, typography } from './tokens'

export interface Theme extends Palette {
  readonly scheme: Scheme
  readonly skin: Skin
  /** `surfaceStrong` over `bg`, opaque: for panels that nothing may shine through. */
  readonly chrome: string
  readonly spacing: typeof spacing
  readonly radii: typeof radii
  readonly type: typeof typography
  readonly motion: typeof motion
}

function buildTheme(palette: Palette, scheme: Scheme, skin: Skin): Theme {
  const chrome = flatten(palette.surfaceStrong, palette.bg)
  return { ...palette, scheme, skin, chrome, spacing, radii, type: typography, motion }
}

const built = new Map<Palette, Theme>()

/** The theme of a skin in a scheme: always the same object, so that its readers redraw only for another one. */
export function themeOf(skin: Skin, scheme: Scheme): Theme {
  const palette = colors[skin][scheme]
  const known = built.get(palette)
  if (known) return known
  const theme = buildTheme(palette, scheme, skin)
  built.set(palette, theme)
  return theme
}

/** A theme without a provider, for tests that draw a control on its own. */
export const buildThemeForTest = buildTheme
