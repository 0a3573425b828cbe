import { type ReactNode, useEffect, useState } from 'react'
import { Platform, StyleSheet, View } from 'react-native'
import { MOMENT_MS } from './strayTap'

/**
 * Whether what these keys name, from the top down, lies where it lay a moment ago. A tap that comes sooner was meant for
 * what has just left: on an approval that has moved up, it would decide what the person has not read.
 */
export function useInPlace(keys: readonly string[]): boolean {
  const shown = keys.map((key) => `${key}\n`).join('')
  const [known, setKnown] = useState(shown)
  // What joins the end moves nothing.
  const inPlace = shown.startsWith(known)
  useEffect(() => {
    if (known === shown) return
    const timer = setTimeout(() => setKnown(shown), inPlace ? 0 : MOMENT_MS)
    return () => clearTimeout(timer)
  }, [known, shown, inPlace])
  return inPlace
}

/**
 * The `key` of a control that turns into another one, as "Send" into "Stop". In a browser the other is then an element of
 * its own, without the focus: a space that was to scroll the page would press it. On a phone both stay one element, since
 * a screen reader could lose its place.
 */
export const keyInBrowser = (control: string) => (Platform.OS === 'web' ? control : undefined)

/** Takes no touches for as long as `when` says. Look, focus and keyboard stay as they are. */
export const Untouched = ({ when, children }: { when: boolean; children: ReactNode }) => (
  // Were it flattened away in between, Android would move its fields to another parent, and close the keyboard.
  <View collapsable={false} style={when && styles.untouched}>
    {children}
  </View>
)

const styles = StyleSheet.create({ untouched: { pointerEvents: 'none' } })
