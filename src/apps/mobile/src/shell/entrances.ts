import type { ViewStyle } from 'react-native'

type Entrance = 'card' | 'sheet' | 'veil'

/** How the content of a screen comes in, where the platform's own stack does not move it. */
export const ENTRANCES: Partial<Record<Entrance, ViewStyle>> = {}
