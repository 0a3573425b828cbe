import { flatten } from '../theme/flatten'
import type { Theme } from '../theme/useTheme'
import { alpha } from './colour'
import type { PressState } from './Press'

/** The fill of a pressable surface: `rest`, and a trace of ink in it under the pointer or the finger. */
export function pressFill(
  theme: Theme,
  { pressed, hovered }: PressState,
  rest: string = theme.surface,
): string {
  if (!pressed && !hovered) return rest
  return flatten(alpha(theme.ink, pressed ? 0.09 : 0.04), flatten(rest, theme.bg))
}
