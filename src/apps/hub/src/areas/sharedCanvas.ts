import type { Area } from '../area'
import { page } from '../page'

const BODY = `<p>The local hub only pretends this page: draw here, but nobody else sees it and nothing is kept.</p>
<svg viewBox="0 0 340 260" role="img" aria-label="Drawing" style="touch-action: none; background: var(--ground)">
<path d="" fill="none" stroke="var(--link)" stroke-width="3" stroke-linecap="round" stroke-linejoin="round"/></svg>
<p role="status">No command from the app yet.</p><button>Pretend to listen</button>`

const SCRIPT = `
const [sheet, line, status, voice] = ['svg', 'path', '[role=status]', 'button'].map((one) => document.querySelector(one))
const draw = (verb, event) => {
  const { x, y } = new DOMPoint(event.clientX, event.clientY).matrixTransform(sheet.getScreenCTM().inverse())
  line.setAttribute('d', line.getAttribute('d') + verb + x + ' ' + y)
}
sheet.onpointerdown = (event) => draw('M', event)
sheet.onpointermove = (event) => event.buttons && line.getAttribute('d') && draw('L', event)

let active = false
voice.onclick = () => {
  active = !active
  voice.textContent = active ? 'Stop listening' : 'Pretend to listen'
  const state = { active, phase: active ? 'listening' : 'off', level: active ? 0.5 : 0, error: null }
  window.ReactNativeWebView?.postMessage(JSON.stringify({ type: 'crv:mobile-canvas-voice', ...state }))
}
addEventListener('message', ({ data, origin }) => {
  if (origin === location.origin && data?.type === 'crv:mobile-canvas-command')
    status.textContent = 'The app said: ' + JSON.stringify(data.action)
})`

/** Stands for the web app's shared canvas: it hears the app's commands and tells its voice state. */
export function sharedCanvas() {
  return {
    open: { 'GET /canvas-mobile': () => page('Shared canvas', BODY, { script: SCRIPT, framed: true }) },
  } satisfies Area
}
