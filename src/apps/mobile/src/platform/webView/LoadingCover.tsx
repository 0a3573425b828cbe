/*
 * Lays its children, centred, over the whole of the parent's box; without a `background` what lies
 * beneath shows through.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

export const LoadingCover = ({ background, children }: { background?: string; children: ReactNode }) => (
  <View style={[styles.cover, { backgroundColor: background }]}>{children}</View>
)

const styles = StyleSheet.create({
  cover: { position: 'absolute', inset: 0, alignItems: 'center', justifyContent: 'center' },
})
