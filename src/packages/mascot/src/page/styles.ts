/*
 * Writes the whole look of the mascot as one string of CSS and inserts it where a mascot lives.
 * The sections are filled in once, when the module loads, from the brand's tokens and the cube's
 * measures. After that a mascot changes its looks through custom properties, classes and data
 * attributes on its own element, so many can share one stylesheet. Colours derive from the yellow
 * and the skin, and sizes from --boko-size or from em, so setting one property carries through to
 * the parts.
 */
import { BOKO_CUBE, DUSK, SKIN_MIX } from '../cube'
import { BOKO_EASE, BOKO_TOKENS } from '../mark'
import { BALLOONS, DARK_BALLOONS, SYSTEM_MONO, SYSTEM_SANS } from './balloonStyles'
import { ANIMATIONS, KEYFRAMES, REDUCED_MOTION } from './motionStyles'

export const BOKO_STYLE_ID = 'boko-mascot-css'

/** Above whatever a page is likely to stack. */
export const TOP_LAYER = 2147483000

/**
 * The share belongs to the mixed-in colour, and yellow gets the rest. It is a string because the
 * blush passes a custom property instead of a number.
 */
const yellowWith = (color: string, share: string) =>
  `color-mix(in oklch, var(--boko-yellow), ${color} ${share})`
const yellowAt = (percent: number) => `color-mix(in oklch, var(--boko-yellow) ${percent}%, transparent)`
/**
 * An arm of 0.17 on a cube of 48 pixels is 8.16 pixels wide.
 */
const ofSize = (fraction: number) => `calc(var(--boko-size) * ${fraction})`

/**
 * A box-shadow replaces the one before it as a whole, so the matrix look has to list this one
 * again beside its own.
 */
const SHADOW = `0 10px 24px -10px ${yellowAt(60)}, inset 0 0 0 1px oklch(1 0 0 / 22%)`
/**
 * Kept apart for the same reason: a placed mascot sets its own list of transitions, and would lose
 * the turn and the fill without repeating them.
 */
const TURN_AND_FILL = 'rotate 320ms var(--boko-ease), background-color 260ms var(--boko-ease)'

/**
 * Pausing freezes each animation where it is, and it goes on from there later. It needs
 * !important, as every animation shorthand further down sets the play state back to running.
 */
const SUSPENDED = `
.boko-mascot.is-suspended, .boko-mascot.is-suspended::before, .boko-mascot.is-suspended::after,
.boko-mascot.is-suspended *, .boko-mascot.is-suspended *::before, .boko-mascot.is-suspended *::after {
  animation-play-state: paused !important;
}`

/**
 * The font size follows the cube's size, so the parts measured in em, such as the z's and the
 * hearts, grow along with it.
 */
const CUBE = `
.boko-mascot {
  --boko-yellow: ${BOKO_TOKENS.yellow};
  --boko-ink: ${BOKO_TOKENS.ink};
  --boko-skin: var(--boko-yellow);
  --boko-size: 40px;
  --boko-ease: ${BOKO_EASE};
  --boko-face-x: 0px;
  --boko-face-y: 0px;
  --boko-tilt: 0deg;
  --boko-arm: 0deg;
  --boko-pet-blush: 0%;
  position: relative;
  display: inline-flex;
  flex: none;
  align-items: center;
  justify-content: center;
  box-sizing: border-box;
  width: var(--boko-size);
  height: var(--boko-size);
  border-radius: ${BOKO_CUBE.radius * 100}%;
  background-color: var(--boko-skin);
  color: var(--boko-ink);
  font-family: var(--boko-font, "${BOKO_CUBE.font}"), ${SYSTEM_MONO};
  font-weight: ${BOKO_CUBE.weight};
  font-size: ${ofSize(BOKO_CUBE.faceScale)};
  line-height: 1;
  letter-spacing: ${BOKO_CUBE.tracking}em;
  box-shadow: ${SHADOW};
  -webkit-user-select: none;
  user-select: none;
  rotate: var(--boko-tilt);
  transition: ${TURN_AND_FILL};
}`

/**
 * Sets the skin and not the background, so that the arm, which is painted with the same property,
 * takes the shade as well.
 */
const SHADES = Object.entries(SKIN_MIX).map(([face, mix]) => {
  // "dusk" is a key that stands for the DUSK colour; any other value goes into the mix as it is.
  const skin = yellowWith(mix.with === 'dusk' ? DUSK : mix.with, `${mix.share}%`)
  return `.boko-mascot[data-face="${face}"] { --boko-skin: ${skin}; }`
})

/**
 * Each stage of petting raises just the share of the blush, from 14 to 46%. The background's
 * transition turns the steps into a gradual change.
 */
const BLUSH = `
.boko-mascot[data-pet] { --boko-skin: ${yellowWith(BOKO_TOKENS.blush, 'var(--boko-pet-blush)')}; }
.boko-mascot[data-pet="1"] { --boko-pet-blush: 14%; }
.boko-mascot[data-pet="2"] { --boko-pet-blush: 28%; }
.boko-mascot[data-pet="3"] { --boko-pet-blush: 46%; }`

const MATRIX = `
.boko-mascot[data-look="matrix"] { box-shadow: ${SHADOW}, inset 0 -0.14em 0 oklch(0.72 0.19 145 / 28%); }
.boko-mascot[data-look="matrix"] .boko-face {
  color: oklch(0.16 0.02 150);
  text-shadow: 0 0 0.14em oklch(0.78 0.2 145 / 45%);
}
.boko-mascot[data-look="matrix"][data-face="sleep"] .boko-face { text-shadow: none; }`

/**
 * The gaze moves the face by translate, and the tilt turns the whole cube. Asleep, the tilt is
 * ignored; waiting adds 7 degrees to it, so a tilt of 4 becomes 11.
 */
const FACE = `
.boko-face {
  display: block;
  white-space: pre;
  translate: var(--boko-face-x) var(--boko-face-y);
  transition: translate 260ms var(--boko-ease);
}
.boko-mascot[data-face="happy"] .boko-face { font-size: 0.82em; letter-spacing: -0.1em; }
.boko-mascot[data-face="sleep"] { rotate: 0deg; }
.boko-mascot[data-face="sleep"] .boko-face { opacity: 0.78; }
.boko-mascot[data-face="wait"] { rotate: calc(var(--boko-tilt) + 7deg); }
.boko-mascot[data-face="act"] .boko-face { translate: var(--boko-face-x) calc(var(--boko-face-y) + 7%); }
.boko-mascot[data-face="search"] .boko-face, .boko-mascot[data-face="wait"] .boko-face { font-size: 0.92em; }
.boko-mascot[data-face="sad"] .boko-face { letter-spacing: -0.02em; }
.boko-mascot[data-face="money"] .boko-face { font-family: var(--boko-money-font, ${SYSTEM_SANS}); letter-spacing: -0.02em; }`

/**
 * The arm is a layer as large as the cube, with a small triangle 3 pixels off its right side.
 * Turning the layer about its centre carries the triangle around the cube: 0 degrees is right, 90
 * is below. The layer covers the cube, so it must let the pointer through.
 */
const ARM = `
.boko-arm {
  display: none;
  position: absolute;
  inset: 0;
  rotate: var(--boko-arm);
  transition: rotate 300ms var(--boko-ease);
  pointer-events: none;
}
.boko-mascot[data-arm] .boko-arm { display: block; }
.boko-arm::after {
  content: "";
  position: absolute;
  left: calc(100% + 3px);
  top: 50%;
  translate: 0 -50%;
  width: ${ofSize(0.17)};
  height: ${ofSize(0.22)};
  clip-path: polygon(0 0, 100% 50%, 0 100%);
  background: var(--boko-skin);
}`

/** The two further z's belong to the cube, not to the sign, so that each drifts by itself. */
const SIGNS = `
.boko-zzz, .boko-mascot[data-face="sleep"]::before, .boko-mascot[data-face="sleep"]::after {
  position: absolute;
  color: ${yellowWith('black', '18%')};
  opacity: 0;
  pointer-events: none;
}
.boko-zzz { right: -14%; top: -30%; font-size: 0.6em; }
.boko-mascot[data-face="sleep"] .boko-zzz { opacity: 0.9; }
.boko-mascot[data-face="wait"] .boko-zzz { right: -18%; top: -22%; font-size: 0.72em; opacity: 0.95; color: var(--boko-ink); }
.boko-mascot[data-face="sleep"]::before { content: "z"; right: 4%; top: -14%; font-size: 0.5em; }
.boko-mascot[data-face="sleep"]::after { content: "Z"; right: -20%; top: -34%; font-size: 0.72em; }`

/**
 * Invisible by itself: the opacity comes from its animation, so a heart that has run its course
 * leaves nothing to see.
 */
const HEART = `
.boko-heart {
  position: absolute;
  z-index: 2;
  left: var(--boko-heart-x, 50%);
  top: var(--boko-heart-y, 0px);
  translate: -50% -50%;
  font-size: 0.56em;
  color: ${BOKO_TOKENS.blush};
  text-shadow: 0 1px 2px oklch(1 0 0 / 45%);
  opacity: 0;
  pointer-events: none;
}`

/**
 * The rule for data-instant weighs the same as the one for data-placed and has to follow it to
 * switch the transition off. Without touch-action, a browser could take a finger's drag for
 * scrolling and cancel the pointer, which ends the drag.
 */
const PLACED = `
.boko-mascot[data-placed] {
  position: fixed;
  left: var(--boko-x, 0px);
  top: var(--boko-y, 0px);
  z-index: var(--boko-z, ${TOP_LAYER});
  transition: left 520ms var(--boko-ease), top 520ms var(--boko-ease), ${TURN_AND_FILL};
}
.boko-mascot[data-instant] { transition: none; }
.boko-mascot[data-grab] { cursor: grab; touch-action: none; }
.boko-mascot[data-grab]:active { cursor: grabbing; }`

/**
 * Takes the place of the whole shadow, including that of the matrix look, which has equal weight
 * but comes earlier.
 */
const RINGING = `
.boko-mascot[data-ring] {
  box-shadow: 0 0 0 3px ${yellowAt(45)}, 0 10px 24px -10px ${yellowAt(70)}, inset 0 0 0 1px oklch(1 0 0 / 28%);
}`

/** The order matters: of two rules of equal weight the later wins, as the blush does over a mood's shade. */
export const BOKO_CSS = [
  SUSPENDED,
  CUBE,
  ...SHADES,
  BLUSH,
  MATRIX,
  FACE,
  ARM,
  SIGNS,
  HEART,
  BALLOONS,
  PLACED,
  ANIMATIONS,
  RINGING,
  KEYFRAMES,
  REDUCED_MOTION,
  DARK_BALLOONS,
].join('\n')

/** Inserts the stylesheet, once for each document or shadow root. */
export function ensureStyles(target: Document | ShadowRoot): void {
  // The id is looked up within the target alone. A shadow root doesn't see the page's stylesheet,
  // so it needs its own even when the page has one.
  if (target.getElementById(BOKO_STYLE_ID)) return
  // A document has a head to put the style in. A shadow root takes it directly and borrows its
  // owner document to create the element.
  const [page, parent] = 'head' in target ? [target, target.head] : [target.ownerDocument, target]
  parent.append(Object.assign(page.createElement('style'), { id: BOKO_STYLE_ID, textContent: BOKO_CSS }))
}
