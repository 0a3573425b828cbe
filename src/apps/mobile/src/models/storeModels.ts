/*
 * Turns the store's answer about models into specs that the phone can download from.
 * `storeModelsUrl` chooses the address by the app's own origin, `parseStoreModels` filters the
 * answer and reads it item by item, and `specFromStore` shapes one parsed model as a local model
 * spec. An item without a usable id, size, https address, checksum or file name is dropped alone,
 * so it does not cost the others.
 */
import { type Fields, fieldsOf, isFields } from '@corvane/core/json'
import { mapped, number, text, where } from '@corvane/core/read'
import { settings } from '../platform/settings'
import { APP_BASE_URL } from '../service/origins'
import { type LocalModelSpec, sizedFor } from './modelSpec'
import { isSha256 } from './registry'

export interface StoreModel {
  id: string
  name: string
  url: string
  file: string
  size: number
  sha256: string
  quant: string | null
  license: string | null
  ctx: number | null
}

const hostOf = (origin: string) => (URL.canParse(origin) ? new URL(origin).host : '')

/**
 * Any host other than those of dev and staging counts as prod. A store origin that is empty gives
 * way to APP_BASE_URL.
 */
export function storeModelsUrl(appOrigin: string): string {
  const { appOrigins, storeOrigins } = settings
  const env = (['dev', 'staging'] as const).find((one) => hostOf(appOrigins[one]) === hostOf(appOrigin))
  return `${storeOrigins[env ?? 'prod'] || APP_BASE_URL}/api/models?target=phone`
}

const words = mapped(text, (value) => value.trim() || undefined)
const amount = where(number, (value) => value > 0)

/**
 * Only what an item states can rule it out: without `kind` or `format` it passes as a gguf model,
 * and without a list of targets it suits the phone.
 */
function isForPhone({ kind, targets, format }: Fields): boolean {
  if (Array.isArray(targets) && !targets.includes('phone')) return false
  return (words(kind) ?? 'model') === 'model' && (words(format) ?? 'gguf') === 'gguf'
}

/** The file's name in the address; null for an address that is broken. */
function fileAt(url: string): string | null {
  try {
    return decodeURIComponent(url.split('?')[0]!.split('/').at(-1)!)
  } catch {
    return null
  }
}

function readItem(item: Fields): StoreModel | null {
  const model = isFields(item.model) ? item.model : item
  const slug = words(item.id) ?? words(item.slug)
  const url = words(model.url) ?? words(model.downloadUrl)
  const size = amount(model.size) ?? amount(model.bytes) ?? amount(model.sizeBytes)
  const sha256 = words(model.sha256)?.toLowerCase() ?? ''
  if (!slug || !size || !url?.startsWith('https://') || !isSha256(sha256)) return null
  const file = words(model.file) ?? fileAt(url)
  // Checked after decoding, because `%2F` in the address has become a slash by then: the name must
  // stay a single path segment.
  if (!file || !/^[^/\\]*\.gguf$/i.test(file)) return null
  return {
    id: `store:${slug}`,
    name: (words(item.name) ?? words(item.title) ?? slug).replace(/ \(Q[^)]*\)$/i, ''),
    url,
    file,
    size,
    sha256,
    quant: (words(model.quant) ?? words(model.quantization))?.toUpperCase() ?? null,
    license: words(model.license) ?? words(item.license) ?? null,
    ctx: amount(model.ctx) ?? null,
  }
}

export function parseStoreModels(body: unknown): StoreModel[] {
  const { models, items } = fieldsOf(body)
  const sent: unknown[] = [models, items, body].find(Array.isArray) ?? []
  const byId = new Map<string, StoreModel>()
  for (const item of sent.filter(isFields).filter(isForPhone)) {
    const model = readItem(item)
    // The first of several items with the same id wins.
    if (model && !byId.has(model.id)) byId.set(model.id, model)
  }
  return [...byId.values()]
}

export function specFromStore({
  id,
  name,
  url,
  file,
  size,
  sha256,
  quant,
  license,
  ctx,
}: StoreModel): LocalModelSpec {
  // The size sets the ceiling for the context, which the store can only lower: with a ceiling of
  // 4096, a `ctx` of 8192 gives 4096 and one of 2048 stays.
  const sized = sizedFor(size)
  return {
    id,
    label: quant ? `${name} · ${quant}` : name,
    ...sized,
    nCtx: Math.min(ctx ?? sized.nCtx, sized.nCtx),
    note: license ? `BokoStore · ${license}` : 'BokoStore',
    files: [{ name: file, url, minBytes: size, sha256 }],
    source: 'store',
    ...(license && { license }),
  }
}
