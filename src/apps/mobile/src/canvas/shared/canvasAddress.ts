import { isAtOrigin } from '@corvane/core/canvas/pageMessages'
import { APP_BASE_URL, currentAppOrigin } from '../../service/origins'

const PAGE_ORIGIN = typeof document === 'undefined' ? '' : location.origin

/** The shared canvas page, at the first of the three origins that is given. */
export const sharedCanvasUrl = (
  base = APP_BASE_URL,
  pageOrigin = PAGE_ORIGIN,
  appOrigin = currentAppOrigin(),
): string => `${new URL(base || pageOrigin || appOrigin).origin}/canvas-mobile`

export const sharedCanvasOrigin = (): string => new URL(sharedCanvasUrl()).origin

export const isCanvasNavigation = (address: string): boolean => isAtOrigin(address, sharedCanvasOrigin())
