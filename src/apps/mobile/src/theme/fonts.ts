import { useEffect, useState } from 'react'
import { FONT_ASSETS } from '../platform/look/fontFaces'
import { useFontFaces } from '../platform/look/fonts'

export { FONT_ASSETS }

const FONT_DEADLINE_MS = 3000

const families = Object.keys(FONT_ASSETS)
export const fonts = { families, loaded: families.length > 0 }

/** Loads the app's fonts. The app draws as soon as either is set, so it never waits longer than the deadline. */
export function useLoadFonts(): [loaded: boolean, error: Error | null] {
  const [loaded, failure] = useFontFaces()
  const [late, setLate] = useState<Error | null>(null)
  useEffect(() => {
    if (loaded) return
    const timer = setTimeout(() => setLate(new Error('font_load_timeout')), FONT_DEADLINE_MS)
    return () => clearTimeout(timer)
  }, [loaded])
  return [loaded, failure ?? (loaded ? null : late)]
}
