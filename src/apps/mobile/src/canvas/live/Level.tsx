import { StyleSheet, useWindowDimensions } from 'react-native'
import { useSharedValue } from 'react-native-reanimated'
import { Path } from 'react-native-svg'
import { alpha } from '../../controls/colour'
import { useInsets } from '../../controls/frame/insets'
import { Appear } from '../../controls/motion/Appear'
import { useTheme } from '../../theme/useTheme'
import { Plane, PlanePicture, useTransform } from '../Plane'
import { fitted, type LevelView, MAX_SCALE, MIN_SCALE } from './levelView'
import { NodeCard } from './NodeCard'

/** A card moves along under a mouse that pans, so a browser reports the end of that pan as a click on it. */
const CLICK_OF_PAN_MS = 80

const justNow = (time: number) => Date.now() - time < CLICK_OF_PAN_MS

interface LevelProps {
  view: LevelView
  selected: string | null
  onSelect(id: string): void
}

/** The cards of one level. It fits them into the window when it appears: a new `key` fits anew. */
export function Level({ view, selected, onSelect }: LevelProps) {
  const theme = useTheme()
  const transform = useTransform(fitted(view.size, useWindowDimensions(), useInsets().top))
  const pannedAt = useSharedValue(0)
  const select = (id: string) => {
    if (!justNow(pannedAt.get())) onSelect(id)
  }
  return (
    <Appear style={StyleSheet.absoluteFill}>
      <Plane
        size={view.size}
        transform={transform}
        minScale={MIN_SCALE}
        maxScale={MAX_SCALE}
        pannedAt={pannedAt}
      >
        {view.edges ? (
          <PlanePicture size={view.size}>
            <Path d={view.edges} stroke={alpha(theme.ink, 0.22)} strokeWidth={1.4} />
          </PlanePicture>
        ) : null}
        {view.cards.map((card) => (
          <NodeCard key={card.node.id} card={card} selected={card.node.id === selected} onSelect={select} />
        ))}
      </Plane>
    </Appear>
  )
}
