import { Component, createRef, type ReactNode } from 'react'
import { Animated, Platform, type View } from 'react-native'
import { MOTION } from '../theme/motion'
import { useStill } from '../theme/still'
import { motion } from '../theme/tokens'

interface GlideProps {
  /** The place in the list. */
  place: number
  children: ReactNode
}

/** An entry of a list that moves to its new place when the order changes, where it would jump otherwise. */
export const Glide = (props: GlideProps) => <Glider {...props} still={useStill()} />

type GliderProps = GlideProps & { still: boolean }

const topOf = (box: View | null) => (box as unknown as { offsetTop?: number } | null)?.offsetTop ?? null

// A class, because only a class sees where it stands right before the list is laid out anew.
class Glider extends Component<GliderProps> {
  private readonly box = createRef<View>()
  private readonly shift = new Animated.Value(0)

  override getSnapshotBeforeUpdate(before: GliderProps): number | null {
    const moves = before.place !== this.props.place && !this.props.still
    return moves ? topOf(this.box.current) : null
  }

  override componentDidUpdate(_before: GliderProps, _state: unknown, top: number | null): void {
    const now = topOf(this.box.current)
    if (top === null || now === null || now === top) return
    this.shift.setValue(top - now)
    Animated.timing(this.shift, {
      toValue: 0,
      duration: MOTION.duration.base,
      easing: motion.ease,
      useNativeDriver: Platform.OS !== 'web',
    }).start()
  }

  override render() {
    return (
      <Animated.View ref={this.box} style={{ transform: [{ translateY: this.shift }] }}>
        {this.props.children}
      </Animated.View>
    )
  }
}
