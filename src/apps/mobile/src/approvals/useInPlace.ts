import { useEffect, useState } from 'react'

/** Enough for the second tap of a double tap, and for one that was on its way already. */
const MOMENT_MS = 600

/**
 * Whether the approvals with these keys lie where they lay a moment ago. A tap that comes sooner was meant for what has
 * just left or moved, and would decide what the person has not read.
 */
export function useInPlace(keys: readonly string[]): boolean {
  const shown = keys.map((key) => `${key}\n`).join('')
  const [known, setKnown] = useState(shown)
  // What joins the end moves nothing.
  const inPlace = shown.startsWith(known)
  useEffect(() => {
    const timer = setTimeout(() => setKnown(shown), inPlace ? 0 : MOMENT_MS)
    return () => clearTimeout(timer)
  }, [shown, inPlace])
  return inPlace
}
