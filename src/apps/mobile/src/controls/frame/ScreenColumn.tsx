import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTheme } from '../../theme/useTheme'
import { useInsets } from './insets'
import { useLayout } from './windowLayout'

interface ScreenColumnProps {
  children: ReactNode
  /** The content takes the whole width of any window. */
  full?: boolean
  /** Keeps clear of the bottom and right insets while the rail shows. */
  railInsets?: boolean
  /** Keeps clear of the camera and the navigation bar, which lie at the sides of a turned phone. */
  sideInsets?: boolean
}

/**
 * Centres the content of a screen in a column on wide windows. The containers are always there, without a box
 * of their own where they are not needed, so that a turn of the device keeps what the screen holds.
 */
export function ScreenColumn({
  children,
  full = false,
  railInsets = false,
  sideInsets = false,
}: ScreenColumnProps) {
  const theme = useTheme()
  const { column, rail } = useLayout()
  const { bottom, left, right } = useInsets()
  const sides = sideInsets && left + right > 0 ? { paddingLeft: left, paddingRight: right } : null
  const insets = railInsets && rail ? { paddingBottom: bottom, paddingRight: right } : sides
  const framed = !full && column !== null
  return (
    <View
      style={[
        framed || insets ? styles.fill : styles.boxless,
        framed && { alignItems: 'center', backgroundColor: theme.bg },
        insets,
      ]}
    >
      <View style={framed ? [styles.fill, { width: '100%', maxWidth: column }] : styles.boxless}>
        {children}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  boxless: { display: 'contents' },
})
