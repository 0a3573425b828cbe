import { openAsBlob } from 'node:fs'
import { readdir, readFile, stat } from 'node:fs/promises'
import { basename, extname, resolve, sep } from 'node:path'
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
const HASHED_NAME = /[-.][0-9a-f]{16,}([.@]|$)/

const packers = {
  // Higher levels save a tenth and take fifty times as long, which whoever opens the app first would wait for.
  br: (bytes: Buffer) =>
    promisify(brotliCompress)(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: 6 } }),
  gzip: promisify(gzip),
}
type Packing = keyof typeof packers

const typeOf = (file: string) => TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream'

/** Serves the web build in `root`. Paths without an extension are screens of the app, which starts from index.html. */
export function serveWebBuild(root: string): (call: Call) => Promise<Response | null> {
  const base = resolve(root)
  const packed = new Map<string, { version: string; bytes: Promise<Buffer<ArrayBuffer>> }>()

  const find = async (path: string) => {
    const file = resolve(base, `.${path}`)
    // Dot files are notes of the build tools, which may name settings.
    if (!file.startsWith(base + sep) || file.slice(base.length).includes(`${sep}.`)) return null
    const facts = await stat(file).catch(() => null)
    return facts?.isFile()
      ? { file, version: `${facts.size.toString(36)}-${facts.mtimeMs.toString(36)}` }
      : null
  }

  const pack = (file: string, version: string, packing: Packing) => {
    const key = `${packing} ${file}`
    const known = packed.get(key)
    if (known?.version === version) return known.bytes
    const bytes = readFile(file).then(packers[packing])
    packed.set(key, { version, bytes })
    return bytes
  }

  const packAhead = async (name: string) => {
    const found = PACKS_WELL.test(typeOf(name)) ? await find(`/${name}`) : null
    if (found) await pack(found.file, found.version, 'br')
  }
  // Packed ahead, so that the first visitor need not wait. A file that fails here fails again when requested.
  readdir(base, { recursive: true })
    .then((names) => Promise.all(names.map(packAhead)))
    .catch(() => {})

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
    const type = typeOf(file)
    const headers = new Headers({ 'content-type': type, 'x-content-type-options': 'nosniff' })
    const packing = PACKS_WELL.test(type) ? packingFor(call.headers.get('accept-encoding') ?? '') : null
    if (PACKS_WELL.test(type)) headers.set('vary', 'accept-encoding')
    if (type.startsWith('text/html')) {
      headers.set('cache-control', 'no-store')
      keepToItself(headers)
    } else {
      const isHashed = HASHED_NAME.test(basename(file))
      headers.set('cache-control', isHashed ? 'public, max-age=31536000, immutable' : 'no-cache')
      // A weak tag, since it is the same for every compression of the file.
      headers.set('etag', `W/"${version}"`)
      if (isNamed(version, call.headers.get('if-none-match') ?? '')) {
        return new Response(null, { status: 304, headers })
      }
    }
    // A blob is read as the client takes it: many clients that take nothing must not fill the memory.
    const content = packing ? new Blob([await pack(file, version, packing)]) : await openAsBlob(file)
    if (packing) headers.set('content-encoding', packing)
    headers.set('content-length', String(content.size))
    return new Response(content, { headers })
  }
}

/** For each page of the app: the hub's private name goes to no other site, and no other site frames the page. */
export function keepToItself(headers: Headers): void {
  headers.set('referrer-policy', 'same-origin')
  headers.set('content-security-policy', "frame-ancestors 'self'")
}

/** The best packing that a client takes. */
function packingFor(accepted: string): Packing | null {
  const names = accepted
    .split(',')
    .filter((one) => !/;\s*q=0(\.0*)?\s*$/.test(one))
    .map((one) => one.split(';')[0]!.trim())
  return (['br', 'gzip'] as const).find((one) => names.includes(one)) ?? null
}

/** Whether the versions that a client has include this one. */
function isNamed(version: string, known: string): boolean {
  return known.split(',').some((one) => ['*', `"${version}"`].includes(one.trim().replace(/^W\//, '')))
}
