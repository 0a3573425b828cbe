/*
 * Builds complete HTML answers on the server, with style and optional script inline, so that a
 * page needs no second request. Callers put together the body from markup, including the pieces
 * made by the two small helpers at the end, and the page builder wraps it in headers and a shell.
 * The title is escaped here but the body goes in as it stands, so outside text must be escaped
 * before it gets there.
 */
import { createHash } from 'node:crypto'

/**
 * The content policy lets no font load, so the named fonts show only where they are installed;
 * others fall back.
 */
const STYLE = `
:root { color-scheme: light dark; --ink: light-dark(#1b1d22, #f1f2f5); --dim: light-dark(#62666f, #9aa0ab);
  --card: light-dark(#fff, #1c1f25); --ground: light-dark(#f2f3f6, #111317); --line: light-dark(#d9dbe1, #343840);
  --accent: #f2bb25; --on-accent: #1b1d22; --link: light-dark(#7a5600, #f2bb25); --bad: light-dark(#b3261e, #ff9d94) }
* { box-sizing: border-box }
body { margin: 0; min-height: 100vh; display: grid; place-items: center; padding: 24px; background: var(--ground);
  color: var(--ink); font: 16px/1.5 Manrope, system-ui, sans-serif }
main { width: 100%; max-width: 400px; padding: 28px; border-radius: 20px; background: var(--card);
  border: 1px solid var(--line); display: grid; gap: 16px }
h1 { margin: 0; font-size: 22px; line-height: 1.25 }
p { margin: 0; color: var(--dim) } p[role=alert] { color: var(--bad) } strong { color: var(--ink) }
form { display: grid; gap: 12px } label { display: grid; gap: 6px; font-weight: 600; font-size: 14px }
input { font: inherit; padding: 12px 14px; border-radius: 12px; border: 1px solid var(--line);
  background: transparent; color: inherit; width: 100% }
input.code { font: 600 22px/1.2 'JetBrains Mono', ui-monospace, monospace; letter-spacing: .12em; text-align: center }
button { font: inherit; font-weight: 700; padding: 13px; border: 0; border-radius: 12px; cursor: pointer;
  background: var(--accent); color: var(--on-accent) }
:focus-visible { outline: 2px solid var(--link); outline-offset: 2px }
svg { width: 100%; height: auto; border-radius: 12px; display: block } a { color: var(--link); overflow-wrap: anywhere }
`

/** Text made safe to stand in a page. */
export function escaped(text: string): string {
  // One pass over the text, so the "&" of a new entity is not escaped again: `a<b` becomes
  // `a&#60;b`. Quotes are covered too, for use inside attributes.
  return text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`)
}

/** One of the hub's own pages: no script runs in it but `script`. Only a `framed` one may stand inside the app. */
export function page(
  title: string,
  body: string,
  options: { status?: number; cookie?: string; framed?: boolean; script?: string } = {},
) {
  const { script } = options
  // The hash covers the exact characters between the script tags below; even a space added there
  // would make the browser refuse the script.
  const scripts = script ? `'sha256-${createHash('sha256').update(script).digest('base64')}'` : "'none'"
  const headers = new Headers({
    'content-type': 'text/html; charset=utf-8',
    'cache-control': 'no-store',
    'referrer-policy': 'same-origin',
    'content-security-policy': `default-src 'none'; script-src ${scripts}; style-src 'unsafe-inline'; form-action 'self'; frame-ancestors '${options.framed ? 'self' : 'none'}'; base-uri 'none'`,
  })
  if (options.cookie) headers.append('set-cookie', options.cookie)
  const html = `<!doctype html>
<html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${escaped(title)} · Corvane</title><style>${STYLE}</style>
<main><h1>${escaped(title)}</h1>${body}</main>${script ? `<script>${script}</script>` : ''}</html>`
  return new Response(html, { status: options.status ?? 200, headers })
}

/**
 * Empty text gives no element, so a form can pass its message unconditionally.
 */
export const alert = (text: string) => (text ? `<p role="alert">${escaped(text)}</p>` : '')

/**
 * Only values are escaped; names must be plain ones that the calling code picks.
 */
export const hidden = (fields: Record<string, string>) =>
  Object.entries(fields)
    .map(([name, value]) => `<input type="hidden" name="${name}" value="${escaped(value)}">`)
    .join('')
