import type { ReactNode } from 'react'

/** What is drawn around the app: nothing, a plain column, or a device on a desk. */
type SurfaceChrome = 'none' | 'column' | 'desk'

/** Whether the address of a page says that its host draws the frame. */
export function hostedFromUrl(search = ''): boolean {
  try {
    return new URLSearchParams(search).get('frame') === 'host'
  } catch {
    return false
  }
}

interface SurfaceFacts {
  web: boolean
  hosted: boolean
  width: number
  /** The main pointer is coarse, as on a touch screen. */
  coarse: boolean
}

const DRAWN_FROM_WIDTH = 560

/** The chrome for a front end that draws one. */
export function pickChrome({ web, hosted, width, coarse }: SurfaceFacts): SurfaceChrome {
  if (!web || hosted || width < DRAWN_FROM_WIDTH) return 'none'
  return coarse ? 'column' : 'desk'
}

/** The app fills its window: it draws no chrome around itself. */
export const useSurfaceChrome = (): SurfaceChrome => 'none'

export const useDeviceChrome = (): boolean => false

interface PhoneFrameProps {
  children: ReactNode
  fullCanvas?: boolean
}

/** Where other front ends draw a device around the app, the app passes through unchanged. */
export const PhoneFrame = ({ children }: PhoneFrameProps): ReactNode => children
