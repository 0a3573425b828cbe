import { Easing } from 'react-native'

export const spacing = { 0: 0, 4: 4, 8: 8, 12: 12, 16: 16, 22: 22, 32: 32, 48: 48, 64: 64 } as const

export const radii = { 6: 6, 10: 10, 14: 14, 20: 20, sm: 6, md: 10, lg: 14, xl: 20, pill: 999 } as const

/** A face name carries family and weight together; a weight is never set apart from it. */
export const typography = {
  family: { sans: 'Manrope_500Medium', display: 'Manrope_700Bold', mono: 'JetBrainsMono_400Regular' },
  weight: {
    regular: 'Manrope_500Medium',
    medium: 'Manrope_600SemiBold',
    semibold: 'Manrope_700Bold',
    bold: 'Manrope_800ExtraBold',
    monoRegular: 'JetBrainsMono_400Regular',
    monoMedium: 'JetBrainsMono_500Medium',
    monoBold: 'JetBrainsMono_700Bold',
  },
  size: { mono: 11, xs: 11.5, sm: 13, base: 14, md: 15, lg: 18, xl: 24, xl2: 34, xl3: 48 },
  /** Multiples of the font size. */
  leading: { tight: 1.15, body: 1.55 },
  tracking: { tight: -0.07, mono: 0.66 },
} as const

const EASE = [0.2, 0.7, 0.3, 1] as const

/** The motion record that every theme carries; durations in milliseconds. */
export const motion = {
  ease: Easing.bezier(...EASE),
  easeBezier: EASE,
  duration: { fast: 120, base: 180, slow: 400 },
} as const
