import { type ReactNode, useEffect, useState } from 'react'
import { Animated, View } from 'react-native'
import { useStill } from '../../theme/still'
import { motion } from '../../theme/tokens'

/** Absolute, so that the content has its full height also while its frame is closed, and can be measured. */
const LOOSE = { position: 'absolute', top: 0, left: 0, right: 0 } as const

/** Opens its content softly and closes it the same way; an open one follows the height of what it holds. */
export function Unfold({ open, children }: { open: boolean; children: ReactNode }) {
  const still = useStill()
  const [height] = useState(() => new Animated.Value(0))
  const [content, setContent] = useState(0)
  // One that is open from the start takes the height of its content as it finds it.
  const [measured, setMeasured] = useState(!open)
  // A closing one keeps its content until it is shut.
  const [shown, setShown] = useState(open)
  if (open && !shown) setShown(true)

  const target = open ? content : 0
  useEffect(() => {
    if (still) {
      height.setValue(target)
      setShown(open)
      return
    }
    const move = Animated.timing(height, {
      toValue: target,
      duration: motion.duration.base,
      easing: motion.ease,
      useNativeDriver: false,
    })
    move.start(({ finished }) => {
      if (finished) setShown(open)
    })
    return () => move.stop()
  }, [still, open, target, height])

  if (!shown) return null
  return (
    <Animated.View style={{ overflow: 'hidden', height: measured ? height : undefined }}>
      <View
        style={measured && LOOSE}
        onLayout={({ nativeEvent }) => {
          const next = nativeEvent.layout.height
          if (!measured) height.setValue(next)
          setMeasured(true)
          setContent(next)
        }}
      >
        {children}
      </View>
    </Animated.View>
  )
}
