import { fieldsOf } from '@corvane/core/json'
import { type Preference, preference } from '../platform/storage/preference'
import type { Skin } from './palettes'

export type Mode = 'light' | 'dark' | 'system'

export interface Choice {
  readonly mode: Mode
  readonly skin: Skin
}

const MODES: readonly Mode[] = ['light', 'dark', 'system']
const SKINS: readonly Skin[] = ['zen', 'vice', 'frost']

/** The person's choice of skin and mode, remembered on the device. Each of the two is read by itself. */
export const createAppearance = (initial: Choice): Preference<Choice> =>
  preference({
    key: 'corvane.appearance',
    initial,
    read: (stored) => ({
      mode: MODES.find((mode) => mode === fieldsOf(stored).mode) ?? initial.mode,
      skin: SKINS.find((skin) => skin === fieldsOf(stored).skin) ?? initial.skin,
    }),
  })
