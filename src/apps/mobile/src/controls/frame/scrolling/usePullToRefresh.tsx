import { useState } from 'react'
import { RefreshControl } from 'react-native'
import { useTheme } from '../../../theme/useTheme'

/** The pull-down control of a list. It turns for as long as what the person pulled for is under way. */
export function usePullToRefresh(refresh: () => Promise<unknown>, refreshing = false) {
  const theme = useTheme()
  const [pulled, setPulled] = useState(false)
  return (
    <RefreshControl
      refreshing={pulled || refreshing}
      onRefresh={() => {
        setPulled(true)
        void refresh().finally(() => setPulled(false))
      }}
      tintColor={theme.accent}
      colors={[theme.accentText]}
      progressBackgroundColor={theme.chrome}
    />
  )
}
