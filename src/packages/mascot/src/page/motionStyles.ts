/*
 * Writes the mascot's movement as CSS text: the rules that start each animation, the keyframes
 * they name, and a block that stills everything for people who prefer less motion. The stylesheet
 * joins the three strings, and from then on classes and data attributes on the cube decide what
 * runs. The stops of the ring are computed from the same beat times as the ringer's, so a change
 * there moves the jumps too. The keyframes use scale, translate and rotate as separate properties,
 * which lets two animations share the cube as long as they touch different ones.
 */
import { PET_HEART_LIFE_MS } from '../pet'
import { RING_BEATS, RING_BELL_MS, RING_PERIOD_MS } from '../ring'

/**
 * The length is read from a custom property, so hovering can shorten the breath from 4.6 to 3
 * seconds without naming the animation again.
 */
const BREATHE = 'bokoBreathe var(--_breath, 4.6s) cubic-bezier(0.37, 0, 0.63, 1) infinite'
const SHAKE = 'bokoShake 460ms var(--boko-ease)'
const RING = `bokoRing ${(RING_PERIOD_MS / 1000).toFixed(2)}s linear infinite`
/**
 * A time written after this one is read as the delay, as the first time in the shorthand is the
 * duration. Delays of 0.95 and 1.9 seconds spread the three z's about a third of a cycle apart.
 */
const ZZZ = 'bokoZzz 2.9s var(--boko-ease) infinite'

/** Purring and ringing take the place of the breath; the shake only turns, so it runs on top of it. */
export const ANIMATIONS = `
@media (prefers-reduced-motion: no-preference) {
  .boko-mascot { animation: ${BREATHE}; }
  .boko-mascot:hover { --_breath: 3s; }
  .boko-mascot.is-wake { animation: ${BREATHE}, ${SHAKE}; }
  .boko-mascot[data-face="sleep"] { animation: none; }
  .boko-mascot[data-pet] { animation: bokoPurr 760ms var(--boko-ease) infinite; }
  .boko-mascot[data-pet="2"] { animation-duration: 640ms; }
  .boko-mascot[data-pet="3"] { animation-duration: 520ms; }
  .boko-mascot[data-ring] { animation: ${RING}; }
  .boko-mascot[data-face="sleep"] .boko-zzz { animation: ${ZZZ}; }
  .boko-mascot[data-face="sleep"]::before { animation: ${ZZZ} 0.95s; }
  .boko-mascot[data-face="sleep"]::after { animation: ${ZZZ} 1.9s; }
  .boko-mascot[data-face="wait"] .boko-zzz { animation: bokoAsk 1.8s ease-in-out infinite; }
  .boko-mascot[data-face="search"] .boko-face { animation: bokoScan 2.6s ease-in-out infinite; }
  .boko-mascot[data-face="act"] .boko-face { animation: bokoWork 720ms ease-in-out infinite; }
  .boko-mascot .boko-face.is-pop { animation: bokoPop 380ms var(--boko-ease); }
  .boko-heart { animation: bokoHeart ${PET_HEART_LIFE_MS}ms var(--boko-ease) var(--boko-heart-delay, 0ms) both; }
  .boko-dream-piece { animation: bokoDreamFloat 3s ease-in-out infinite alternate; }
  .boko-dream-piece.square { animation-delay: -1s; }
  .boko-dream-piece.triangle { animation-delay: -2s; }
  .boko-dream-scene[data-scene="orbit"] { animation: bokoDreamOrbit 7s linear infinite; }
  .boko-dream-scene[data-scene="stack"] .boko-dream-piece { animation-name: bokoDreamStack; }
}`

/**
 * Each bell begins and ends in this pose, which keeps the cube still in the silence between bells.
 */
const AT_REST = 'scale: 1 1; translate: 0 0; rotate: 0deg;'

/** The cube jumps with each bell of the ring, first to the left and then to the right. */
const RING_STOPS = RING_BEATS.flatMap((beat, index) => {
  const side = index === 0 ? -1 : 1
  // Turns a moment within a bell into a share of the whole period. With a beat at 500, a bell of
  // 400 and a period of 2000, share 0.3 would be 620 / 2000, or 31.00%. A stop past 100% would be
  // ignored by the browser, so a bell has to end within the period.
  const stop = (share: number, pose: string) =>
    `${(((beat + share * RING_BELL_MS) / RING_PERIOD_MS) * 100).toFixed(2)}% { ${pose} }`
  return [
    stop(0, AT_REST),
    stop(0.3, `scale: 1.13 0.9; translate: 0 -3px; rotate: ${7 * side}deg;`),
    stop(0.68, `scale: 0.93 1.08; translate: 0 1.5px; rotate: ${-5 * side}deg;`),
    stop(1, AT_REST),
  ]
})

/**
 * Where a stop leaves a property out, the browser interpolates across it: the heart names
 * translate at its two ends alone and so drifts evenly through its fading. The scan and the work
 * set translate on the face, which otherwise carries the gaze, so the gaze doesn't show while they
 * run.
 */
export const KEYFRAMES = `
@keyframes bokoBreathe {
  0%, 100% { scale: 1 1; translate: 0 0.5px; }
  50% { scale: 1.028 0.988; translate: 0 -1.4px; }
}
@keyframes bokoZzz {
  0% { opacity: 0; translate: 0 5px; scale: 0.7; }
  28% { opacity: 0.95; }
  100% { opacity: 0; translate: 7px -15px; scale: 1.2; }
}
@keyframes bokoScan { 0%, 100% { translate: -9% 0; } 50% { translate: 9% 0; } }
@keyframes bokoWork { 0%, 100% { translate: 0 6%; } 50% { translate: 0 10%; } }
@keyframes bokoAsk { 50% { translate: 0 -2px; scale: 1.12; } }
@keyframes bokoPop { 0%, 100% { scale: 1; } 38% { scale: 1.16; } 70% { scale: 0.95; } }
@keyframes bokoPurr {
  0%, 100% { scale: 1.035 1.01; translate: 0 -1px; }
  25% { scale: 1.06 0.985; translate: 0.7px -2.2px; }
  50% { scale: 1.025 1.025; translate: -0.6px -0.9px; }
  75% { scale: 1.065 0.98; translate: 0.5px -2.4px; }
}
@keyframes bokoHeart {
  0% { opacity: 0; scale: 0.4; translate: -50% -50%; }
  16% { opacity: 1; scale: 1.15; }
  62% { opacity: 0.95; scale: 1; }
  100% { opacity: 0; scale: 0.8; translate: calc(-50% + var(--boko-heart-dx, 0px)) calc(-50% - 46px); }
}
@keyframes bokoShake {
  0%, 100% { rotate: 0deg; }
  20% { rotate: -9deg; }
  45% { rotate: 7deg; }
  70% { rotate: -4deg; }
}
@keyframes bokoDreamFloat { to { translate: 0 -8px; rotate: 12deg; } }
@keyframes bokoDreamStack { to { translate: 0 8px; rotate: -8deg; } }
@keyframes bokoDreamOrbit { to { rotate: 360deg; } }
@keyframes bokoRing {
  0% { ${AT_REST} }
  ${RING_STOPS.join('\n  ')}
  100% { ${AT_REST} }
}`

/**
 * The transitions need !important, because the rule for a placed mascot has more weight than a
 * plain class. With no animation to fade them in, the two further z's are dropped and the first
 * one stays visible.
 */
export const REDUCED_MOTION = `
@media (prefers-reduced-motion: reduce) {
  .boko-mascot, .boko-mascot::before, .boko-mascot::after,
  .boko-face, .boko-arm, .boko-zzz, .boko-heart, .boko-bubble, .boko-dream {
    animation: none !important;
    transition: none !important;
  }
  .boko-dream, .boko-heart { display: none; }
  .boko-mascot[data-face="sleep"]::before, .boko-mascot[data-face="sleep"]::after { content: none; }
  .boko-mascot[data-face="sleep"] .boko-zzz { opacity: 0.85; }
}`
