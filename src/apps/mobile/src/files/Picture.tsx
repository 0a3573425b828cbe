/*
 * Draws an image from its address and puts a notice in its place once loading has failed.
 */
import { useState } from 'react'
import { Image, StyleSheet } from 'react-native'
import { useT } from '../languages/useT'
import { Plaque } from './notices'

export function BrokenPicture() {
  return <Plaque title={useT()('files.image.error')} />
}

/** Fills its frame, scaled to fit. */
export function Picture({ uri, label }: { uri: string; label: string }) {
  // Holds the address that failed, not a plain flag, so a new `uri` is tried at once without any
  // reset.
  const [broken, setBroken] = useState<string | null>(null)
  if (broken === uri) return <BrokenPicture />
  return (
    <Image
      source={{ uri }}
      accessible
      accessibilityLabel={label}
      resizeMode="contain"
      resizeMethod="resize"
      onError={() => setBroken(uri)}
      style={styles.picture}
    />
  )
}

const styles = StyleSheet.create({ picture: { width: '100%', height: '100%' } })
