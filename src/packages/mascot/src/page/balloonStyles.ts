// The speech bubble and the dream cloud. A page restyles them through the --boko-* properties, which may be set
// on any ancestor; the --_* ones hold the outcome.

import { BUBBLE_GAP } from './bubble'

/**
 * Stands as the fallback inside `var(--boko-mono, …)`, where everything after the first comma is
 * the fallback, so a list with commas works. Animated dreams use it together with `pre-wrap`,
 * which keeps the runs of spaces in their frames.
 */
export const SYSTEM_MONO = 'ui-monospace, SFMono-Regular, Menlo, Consolas, monospace'
export const SYSTEM_SANS = 'system-ui, -apple-system, "Segoe UI", Roboto, sans-serif'

/**
 * The tail subtracts the `--_dx` that the balloon adds, so it keeps pointing at the anchor: with a
 * `dx` of 20px the bubble moves 20px right and its tail 20px back. A page must write a zero shift
 * as `0px`, because `calc()` cannot add a bare 0 to a percentage. `BUBBLE_GAP` is shared with
 * `placeBubble`, whose choice of above or below would otherwise rest on another distance than the
 * one drawn. `visibility` is in the transition so that a balloon stays visible until its fade-out
 * ends; once hidden, even a dream marked `data-dream-open` takes no clicks.
 */
export const BALLOONS = `
.boko-bubble, .boko-dream {
  position: absolute;
  z-index: 1;
  left: 50%;
  bottom: calc(100% + var(--_gap));
  translate: calc(-50% + var(--_dx)) 0;
  transform-origin: 50% 100%;
  box-sizing: border-box;
  width: max-content;
  max-width: min(var(--_width), 100vw - 24px);
  border: 1px solid var(--_line);
  background: var(--_fill);
  color: var(--_text);
  box-shadow: 0 8px 24px -12px oklch(0.2 0.02 250 / 35%);
  font-family: var(--boko-bubble-font, ${SYSTEM_SANS});
  letter-spacing: normal;
  text-align: left;
  text-shadow: none;
  text-wrap: balance;
  overflow-wrap: anywhere;
  opacity: 0;
  visibility: hidden;
  pointer-events: none;
  transition: opacity var(--_fade) var(--boko-ease), scale var(--_fade) var(--boko-ease), visibility var(--_fade);
}
.boko-bubble {
  --_gap: ${BUBBLE_GAP}px;
  --_fade: 200ms;
  --_dx: var(--boko-bubble-dx, 0px);
  --_width: var(--boko-bubble-w, 220px);
  --_fill: var(--boko-bubble-bg, white);
  --_text: var(--boko-bubble-ink, oklch(0.28 0.02 255));
  --_line: var(--boko-bubble-line, oklch(0.2 0.02 250 / 14%));
  padding: 8px 11px;
  border-radius: 11px;
  font-size: 13px;
  font-weight: 500;
  line-height: 1.45;
  scale: 0.94;
}
.boko-bubble::after {
  content: "";
  position: absolute;
  left: calc(50% - 4px - var(--_dx));
  bottom: -5px;
  box-sizing: border-box;
  width: 8px;
  height: 8px;
  rotate: 45deg;
  background: inherit;
  border: solid var(--_line);
  border-width: 0 1px 1px 0;
}
.boko-mascot[data-below] .boko-bubble::after { top: -5px; bottom: auto; border-width: 1px 0 0 1px; }

.boko-dream {
  --_gap: 16px;
  --_fade: 600ms;
  --_dx: var(--boko-dream-dx, 0px);
  --_width: var(--boko-dream-w, 230px);
  --_fill: var(--boko-dream-bg, oklch(0.99 0.005 85));
  --_text: var(--boko-dream-ink, oklch(0.46 0.02 255));
  --_line: var(--boko-dream-line, oklch(0.2 0.02 250 / 10%));
  --_hover: var(--boko-dream-hover, oklch(0.2 0.02 250 / 24%));
  padding: 12px 18px;
  border-radius: 30px 34px 28px 32px;
  font-size: 12px;
  font-weight: 450;
  line-height: 1.4;
  scale: 0.9;
}
.boko-dream.is-anim {
  font-family: var(--boko-mono, ${SYSTEM_MONO});
  font-style: normal;
  letter-spacing: 0.04em;
  white-space: pre-wrap;
}
.boko-dream::before, .boko-dream::after { content: ""; position: absolute; border-radius: 50%; background: inherit; }
.boko-dream::before { z-index: -1; top: -8px; left: 18%; width: 36%; height: 30px; box-shadow: 30px 0 var(--_fill); }
.boko-dream::after {
  --_trail: 7px;
  left: calc(50% - 3.5px - var(--_dx));
  bottom: -11px;
  width: 7px;
  height: 7px;
  box-shadow: 0 0 0 1px var(--_line), -6px var(--_trail) 0 -1.5px var(--_fill), -6px var(--_trail) 0 -0.5px var(--_line);
}
.boko-mascot[data-dream-below] .boko-dream::after { --_trail: -7px; top: -11px; bottom: auto; }
.boko-mascot[data-dream-open] .boko-dream { pointer-events: auto; cursor: pointer; }
.boko-mascot[data-dream-open] .boko-dream:hover { border-color: var(--_hover); }

.boko-mascot[data-say] .boko-bubble, .boko-mascot[data-dream] .boko-dream { opacity: 1; scale: 1; visibility: visible; }
.boko-mascot[data-below] .boko-bubble, .boko-mascot[data-dream-below] .boko-dream {
  top: calc(100% + var(--_gap));
  bottom: auto;
  transform-origin: 50% 0;
}

.boko-dream-scene { position: relative; display: block; width: 92px; height: 48px; }
.boko-dream-piece { position: absolute; top: 17px; width: 15px; height: 15px; }
.boko-dream-piece.circle { left: 12px; border-radius: 50%; background: #8ab7c7; }
.boko-dream-piece.square { left: 38px; border-radius: 4px; background: #edb94c; }
.boko-dream-piece.triangle { left: 65px; clip-path: polygon(50% 0, 100% 100%, 0 100%); background: #bb9fd4; }`

/**
 * Must come after `BALLOONS` in the sheet: a media query adds no specificity, so these equal
 * selectors win by order alone. Only the `--_*` colours change, and the tail and the cloud's puffs
 * follow because they inherit them. Each value still asks for the page's `--boko-*` property
 * first, so a colour set by the page holds in both schemes and only the defaults turn dark.
 */
export const DARK_BALLOONS = `
@media (prefers-color-scheme: dark) {
  .boko-bubble {
    --_fill: var(--boko-bubble-bg, oklch(0.24 0.012 255));
    --_text: var(--boko-bubble-ink, oklch(0.93 0.008 255));
    --_line: var(--boko-bubble-line, oklch(1 0 0 / 14%));
  }
  .boko-dream {
    --_fill: var(--boko-dream-bg, oklch(0.26 0.012 255));
    --_text: var(--boko-dream-ink, oklch(0.82 0.012 255));
    --_line: var(--boko-dream-line, oklch(1 0 0 / 12%));
    --_hover: var(--boko-dream-hover, oklch(1 0 0 / 26%));
  }
}`
