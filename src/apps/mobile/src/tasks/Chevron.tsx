/*
 * Draws a small chevron that turns by a quarter when it is open.
 */
import { Icon } from '../controls/Icon'
import { useTheme } from '../theme/useTheme'

const TURNED = { transform: [{ rotate: '90deg' }] }

export function Chevron({ open }: { open: boolean }) {
  return <Icon name="chevron" size={13} color={useTheme().ink3} style={open ? TURNED : undefined} />
}
