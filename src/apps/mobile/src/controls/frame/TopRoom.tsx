import { type ReactNode, useEffect } from 'react'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { create } from 'zustand'
import { useInsets } from './insets'

const useTaken = create(() => ({ height: 0 }))

/** Takes room at the top of all screens, for what lies there so long that their header must stay in reach. */
export function useTopRoom(height: number): void {
  useEffect(() => {
    useTaken.setState({ height })
    return () => useTaken.setState({ height: 0 })
  }, [height])
}

/** Lets the screens begin below the room that is taken: to them the device's own bar is so much higher. */
export function BelowTopRoom({ children }: { children: ReactNode }) {
  const insets = useInsets()
  const { height } = useTaken()
  return (
    <SafeAreaInsetsContext value={height > 0 ? { ...insets, top: insets.top + height } : insets}>
      {children}
    </SafeAreaInsetsContext>
  )
}
