import { pathsForEntry } from '@corvane/core/pocket/project/moduleGraph'
import { basename, dirname, normalize } from '@corvane/core/pocket/project/paths'
import { fromBase64, toBase64 } from '@corvane/core/pocket/sandbox/gitRelay'
import type { PocketRepo } from '@corvane/core/pocket/sandbox/protocol'
import LightningFS from '@isomorphic-git/lightning-fs'
import { clone, type HttpClient, listFiles, readBlob, readTree, resolveRef } from 'isomorphic-git'
import { serialQueue } from '../src/platform/serialQueue'
import { askApp } from './bridge'

interface Progress {
  phase: string
  loaded: number
  total?: number
}

const DISK_NAME = 'pocket'
const dir = '/repository'
/** The files that are checked out, each under its encoded path, so that no name from a repository leads elsewhere. */
const CHECKOUT = '/checkout'
/** Every report crosses to the app and redraws its screen. */
const PROGRESS_EVERY_MS = 100

/** The disk holds one clone, and outlasts a restart of the page. */
const fs = new LightningFS(DISK_NAME)
/** The git library's memory of the packs that it has read. */
let cache = {}
const inTurn = serialQueue()

// A byte order mark stays, or an edit's patch would not fit the file.
const decode = (bytes: Uint8Array) => new TextDecoder('utf-8', { ignoreBOM: true }).decode(bytes)
const placeOf = (path: string) => `${CHECKOUT}/${encodeURIComponent(path)}`

/** How git marks a file that holds the path of another one. */
const LINK_MODE = '120000'
const MOST_LINKS = 10

/** A link gives the file that it leads to, as on a server; one that leads nowhere gives its own text. */
async function readFromCommit(filepath: string, links = 0): Promise<Uint8Array> {
  const oid = await resolveRef({ fs, dir, ref: 'HEAD' })
  const { blob } = await readBlob({ fs, dir, cache, oid, filepath })
  const folder = dirname(filepath)
  const { tree } = await readTree({ fs, dir, cache, oid, filepath: folder || undefined })
  const isLink = tree.some(({ path, mode }) => path === basename(filepath) && mode === LINK_MODE)
  if (!isLink || links === MOST_LINKS) return blob
  return readFromCommit(normalize(`${folder}/${decode(blob)}`), links + 1).catch(() => blob)
}

async function checkOut(path: string): Promise<Uint8Array> {
  const bytes = await readFromCommit(path)
  await fs.promises.writeFile(placeOf(path), bytes)
  return bytes
}

function throughApp(onPack: (bytes: number) => void): HttpClient {
  return {
    async request({ url, method = 'GET', headers = {}, body }) {
      const pieces: Uint8Array[] = []
      for await (const piece of body ?? []) pieces.push(piece)
      const res = await askApp({
        url,
        method,
        headers,
        ...(body && { body: toBase64(Buffer.concat(pieces)) }),
      })
      const bytes = fromBase64(res.body)
      if (method === 'POST') onPack(bytes.length)
      return {
        url: res.url,
        statusCode: res.status,
        statusMessage: res.statusText,
        headers: Object.fromEntries(
          Object.entries(res.headers).map(([name, value]) => [name.toLowerCase(), value]),
        ),
        body: (async function* () {
          yield bytes
        })(),
      }
    },
  }
}

function sparingly(report: (progress: Progress) => void): (progress: Progress) => void {
  let reportedAt = -Infinity
  return ({ phase, loaded, total }) => {
    if (performance.now() - reportedAt < PROGRESS_EVERY_MS) return
    reportedAt = performance.now()
    report({ phase, loaded, total })
  }
}

/** Takes the place of the clone before it. */
export function cloneRepository(
  { url, entry, ref }: { url: string; entry: string; ref?: string },
  report: (progress: Progress) => void,
): Promise<PocketRepo> {
  return inTurn(async () => {
    const began = performance.now()
    await fs.promises.init(DISK_NAME, { wipe: true })
    await fs.promises.mkdir(CHECKOUT)
    cache = {}
    let packBytes = 0
    const http = throughApp((bytes) => {
      packBytes += bytes
    })
    const onProgress = sparingly(report)
    const shallow = { depth: 1, singleBranch: true, noTags: true, noCheckout: true }
    await clone({ fs, http, dir, cache, url, ref, onProgress, ...shallow })

    const oid = await resolveRef({ fs, dir, ref: 'HEAD' })
    const tree = await listFiles({ fs, dir, cache, ref: oid })
    const { checkout, unresolved } = await pathsForEntry(entry, tree, (path) =>
      readFromCommit(path).then(decode),
    )
    let bytes = 0
    for (const [index, path] of checkout.entries()) {
      onProgress({ phase: 'Checking out', loaded: index, total: checkout.length })
      bytes += (await checkOut(path)).length
    }
    await fs.promises.flush()
    const stats = { files: tree.length, bytes, packBytes, ms: Math.round(performance.now() - began) }
    return { oid, tree, checkout, unresolved, stats, entry: normalize(entry) }
  })
}

export function openFile(path: string): Promise<{ text: string; fetched: boolean }> {
  return inTurn(async () => {
    const onDisk = await fs.promises.readFile(placeOf(path)).catch(() => null)
    return { text: decode(onDisk ?? (await checkOut(path))), fetched: !onDisk }
  })
}
