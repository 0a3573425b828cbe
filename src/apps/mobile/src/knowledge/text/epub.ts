/*
 * Turns a zipped book into a title and text sections. The container file leads to the package,
 * whose items map ids to paths and whose itemrefs give the order; the chapters are then read in
 * that order and stripped to text. The reads draw on one shared byte budget. The steps yield
 * between pieces of work, and `parseEpub` wraps them with `atOnce`.
 */
import { atOnce, type Steps } from '../../platform/slices'
import type { KnowledgeSection } from './chunks'
import { utf8Steps } from './decode'
import { bodyOf, contentOf, decodeEntities, htmlToTextSteps, withoutTags } from './html'
import { zipEntriesSteps, zipReadSteps } from './zip'

/** Far more than any book's chapters, and still less than a phone's memory. */
const MOST_UNPACKED_BYTES = 128 * 1024 * 1024

/** With or without a prefix: a package may give its own elements one. */
const tagsNamed = (xml: string, name: string): string[] =>
  xml
    .slice(0, xml.lastIndexOf('>') + 1)
    .match(new RegExp(`<(?:[\\w.-]{1,40}:)?${name}(?=[\\s/>])[^>]*>`, 'gi')) ?? []

function attribute(tag: string, name: string): string | null {
  // The blank before the name and the "=" after it keep `id` from matching inside `idref`.
  const found = new RegExp(`\\s${name}\\s*=\\s*(?:"([^"]*)"|'([^']*)')`, 'i').exec(tag)
  return found?.[1] ?? found?.[2] ?? null
}

/** A name may hold a bare "%", as in "100%.xhtml". */
function withoutEscapes(href: string): string {
  try {
    return decodeURIComponent(href)
  } catch {
    return href
  }
}

function resolve(packagePath: string, href: string): string {
  const path = packagePath.split('/').slice(0, -1)
  // The fragment goes before the escapes are decoded, so an escaped "#" stays in the name. From
  // "OPS/pack/book.opf", "../text/one%20a.html#top" gives "OPS/text/one a.html".
  for (const part of withoutEscapes(href.split('#', 1)[0]!).split('/')) {
    if (part === '..') path.pop()
    else if (part && part !== '.') path.push(part)
  }
  return path.join('/')
}

function titleOf(html: string): string {
  const heading = contentOf(html, 'h[1-3]') ?? contentOf(html, 'title') ?? ''
  // Tags go first: a decoded "&lt;" would otherwise look like the start of one.
  return decodeEntities(withoutTags(heading)).replace(/\s+/g, ' ').trim()
}

/** A book's title, and its chapters that hold text, in reading order. */
export function* parseEpubSteps(zip: Uint8Array): Steps<{ title: string; sections: KnowledgeSection[] }> {
  const entries = yield* zipEntriesSteps(zip)
  let bytesLeft = MOST_UNPACKED_BYTES
  function* textOf(path?: string | null): Steps<string | null> {
    const entry = path && entries.get(path)
    if (!entry) return null
    const bytes = yield* zipReadSteps(zip, entry, bytesLeft)
    bytesLeft -= bytes.length
    return yield* utf8Steps(bytes)
  }

  const [rootfile = ''] = tagsNamed((yield* textOf('META-INF/container.xml')) ?? '', 'rootfile')
  // Without a container, `rootfile` is empty and the first name ending in ".opf" serves instead.
  const packagePath =
    attribute(rootfile, 'full-path') ?? [...entries.keys()].find((name) => name.endsWith('.opf'))
  const opf = yield* textOf(packagePath)
  if (!packagePath || opf === null) throw new Error('no package')

  const paths = new Map<string | null, string>()
  for (const item of tagsNamed(opf, 'item')) {
    const id = attribute(item, 'id')
    const href = attribute(item, 'href')
    if (id && href) paths.set(id, resolve(packagePath, href))
    yield
  }

  // A chapter that is listed again would only be found twice.
  const chapters = new Set<string | undefined>()
  for (const itemref of tagsNamed(opf, 'itemref')) {
    // A Set keeps the place of the first listing. Unknown ids share one `undefined`, which reads
    // as no text and is dropped below.
    chapters.add(paths.get(attribute(itemref, 'idref')))
    yield
  }
  const sections: KnowledgeSection[] = []
  for (const chapter of chapters) {
    const html = (yield* textOf(chapter)) ?? ''
    const text = yield* htmlToTextSteps(bodyOf(html))
    if (text.trim()) sections.push({ title: titleOf(html), text })
    yield
  }
  return { title: decodeEntities(withoutTags(contentOf(opf, 'dc:title') ?? '').trim()), sections }
}

export const parseEpub = atOnce(parseEpubSteps)
