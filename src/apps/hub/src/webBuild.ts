import { readFile, stat } from 'node:fs/promises'
import { extname, resolve, sep } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'
import type { Call } from './http'

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.map': 'application/json',
  '.webmanifest': 'application/manifest+json',
  '.txt': 'text/plain; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.gif': 'image/gif',
  '.ico': 'image/x-icon',
  '.ttf': 'font/ttf',
  '.otf': 'font/otf',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
}
const PACKS_WELL = /^(text\/|application\/(json|manifest|wasm)|image\/svg|image\/x-icon|font\/(ttf|otf))/
/** A name that changes with the content, such as "entry-3f9c…e1.js", may be kept for ever. */
const HASHED_NAME = /[-.][0-9a-f]{16,}(\.|$)/

const packers = {
  br: (bytes: Buffer) =>
    promisify(brotliCompress)(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: 6 } }),
  gzip: promisify(gzip),
}
type Packing = keyof typeof packers

/** Serves the web build in `root`. Paths without an extension are screens of the app, which starts from index.html. */
export function serveWebBuild(root: string): (call: Call) => Promise<Response | null> {
  const base = resolve(root)
  const packed = new Map<string, Promise<Buffer<ArrayBuffer>>>()

  const find = async (path: string) => {
    const file = resolve(base, `.${path}`)
    if (!file.startsWith(base + sep)) return null
    const facts = await stat(file).catch(() => null)
    return facts?.isFile()
      ? { file, version: `${facts.size.toString(36)}-${facts.mtimeMs.toString(36)}` }
      : null
  }

  const pack = (file: string, version: string, packing: Packing) => {
    const key = `${packing} ${version} ${file}`
    const known = packed.get(key) ?? (readFile(file).then(packers[packing]) as Promise<Buffer<ArrayBuffer>>)
    packed.set(key, known)
    return known
  }

  return async (call) => {
    let path: string
    try {
      path = decodeURIComponent(call.url.pathname)
    } catch {
      return null
    }
    if (path.includes('\0')) return null
    const found = (await find(path)) ?? (extname(path) ? null : await find('/index.html'))
    if (!found) return null

    const { file, version } = found
    const type = TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream'
    const headers = new Headers({ 'content-type': type, 'x-content-type-options': 'nosniff' })
    if (type.startsWith('text/html')) {
      headers.set('cache-control', 'no-store')
      headers.set('content-security-policy', "frame-ancestors 'self'")
    } else if (HASHED_NAME.test(file)) headers.set('cache-control', 'public, max-age=31536000, immutable')
    else {
      headers.set('cache-control', 'no-cache')
      headers.set('etag', `"${version}"`)
      if (call.headers.get('if-none-match') === `"${version}"`)
        return new Response(null, { status: 304, headers })
    }
    if (!PACKS_WELL.test(type)) return new Response(await readFile(file), { headers })
    headers.set('vary', 'accept-encoding')
    const accepted = (call.headers.get('accept-encoding') ?? '')
      .split(/\s*,\s*/)
      .map((one) => one.split(';')[0])
    const packing = (['br', 'gzip'] as const).find((one) => accepted.includes(one))
    if (!packing) return new Response(await readFile(file), { headers })
    headers.set('content-encoding', packing)
    return new Response(await pack(file, version, packing), { headers })
  }
}
