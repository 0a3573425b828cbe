/*
 * Fills the board's place with a titled message, and optionally a button, when there are no cards
 * to show.
 */
import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { Screen } from '../controls/frame/Screen'
import { EmptyState } from '../controls/Loaded'

interface GateProps {
  title: string
  body: string
  action?: ReactNode
  /**
   * Lets the person pull to try again; the sign-in gate goes without it.
   */
  onRefresh?: () => Promise<unknown>
}

/** Stands in place of the board, and says why. */
export function Gate({ title, body, action, onRefresh }: GateProps) {
  return (
    <Screen.Scroll onRefresh={onRefresh} style={styles.middle}>
      <EmptyState icon="shield" title={title} text={body}>
        {action}
      </EmptyState>
    </Screen.Scroll>
  )
}

const styles = StyleSheet.create({ middle: { flexGrow: 1, justifyContent: 'center' } })
