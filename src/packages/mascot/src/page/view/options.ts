import type { FaceStyle } from '../../faces'
import type { Point } from '../gaze'
import type { DreamOptions } from './dreamCloud'

export interface BokoOptions extends DreamOptions {
  /** Where the mascot lives; the page's document unless given. */
  root?: Document | ShadowRoot | Element
  /** An element to take over in place of a new one; it stays where it is. */
  el?: HTMLElement
  className?: string
  /** The edge of the cube, in pixels. */
  size?: number
  zIndex?: number
  /** The first face, by name or alias. */
  face?: string
  /** Decides when it blinks and what it dreams. */
  seed?: number
  /** The mascot has a fixed place in the viewport, and can travel. */
  placed?: boolean
  /** Its first place: the top left corner, in viewport pixels. */
  position?: Point
  /** Wears the face and colour that the person chose on this page. */
  avatar?: boolean
  look?: FaceStyle
  // These four are on unless false.
  dreaming?: boolean
  followCursor?: boolean
  pet?: boolean
  styles?: boolean
}

export interface MoveOptions {
  instant?: boolean
}
