/*
 * Holds the whole look of the install banner as one string of CSS, which the banner puts into a
 * style element. The class names have to match those that banner.ts gives its elements.
 */
import { BOKO_TOKENS } from '@corvane/mascot/mark'

/**
 * Background and ink travel together, so the face and the main button keep the same pair.
 */
const YELLOW = `background: ${BOKO_TOKENS.yellowHex}; color: ${BOKO_TOKENS.inkHex};`
const MUTED = '#a9afba'

/**
 * The order of the rules counts. The main button's own rule follows the one shared by the buttons,
 * because both are equally specific and the later one wins; the media queries follow the base card
 * for the same reason.
 */
export const INSTALL_CSS = `
.crv-pwa {
  position: fixed;
  z-index: 2147483000;
  left: 12px;
  right: 12px;
  bottom: calc(12px + env(safe-area-inset-bottom, 0px));
  display: flex;
  gap: 12px;
  box-sizing: border-box;
  padding: 14px;
  border: 1px solid rgba(255, 255, 255, 0.12);
  border-radius: 16px;
  background: #171a21;
  color: #f2f3f5;
  box-shadow: 0 18px 48px rgba(0, 0, 0, 0.45);
  font: 14px/1.4 system-ui, sans-serif;
  animation: crv-pwa-in 220ms ease-out;
}
.crv-pwa-cube {
  display: grid;
  flex: none;
  place-items: center;
  width: 40px;
  height: 40px;
  border-radius: 10px;
  font: 700 14px ui-monospace, Menlo, monospace;
  ${YELLOW}
}
.crv-pwa-text { flex: 1; min-width: 0; }
.crv-pwa-title { padding-right: 28px; font-size: 15px; font-weight: 600; }
.crv-pwa-body { margin-top: 2px; color: ${MUTED}; }
.crv-pwa-steps { margin: 8px 0 0; padding-left: 20px; }
.crv-pwa-actions { display: flex; gap: 8px; margin-top: 12px; }
.crv-pwa-cta, .crv-pwa-later, .crv-pwa-close {
  min-height: 40px;
  padding: 0 16px;
  border: 0;
  border-radius: 10px;
  background: none;
  color: ${MUTED};
  font: inherit;
  cursor: pointer;
}
.crv-pwa-cta { font-weight: 600; ${YELLOW} }
.crv-pwa-close { position: absolute; top: 2px; right: 2px; width: 40px; padding: 0; font-size: 20px; }
@keyframes crv-pwa-in { from { opacity: 0; transform: translateY(12px); } }
@media (min-width: 640px) { .crv-pwa { left: auto; right: 16px; bottom: 16px; width: 360px; } }
@media (prefers-reduced-motion: reduce) { .crv-pwa { animation: none; } }
`
