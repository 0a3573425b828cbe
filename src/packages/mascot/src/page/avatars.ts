// The face and colour that the person chose for the mascots of this page.

export interface PageAvatar {
  readonly open: string
  readonly shut: string
  readonly blinks: boolean
  /** `null` keeps the default skin. */
  readonly skin: string | null
}

export const AVATARS: readonly PageAvatar[] = [
  { open: '^_^', shut: '-_-', blinks: true, skin: null },
  { open: '^o^', shut: '-o-', blinks: true, skin: null },
  { open: '^_-', shut: '^_-', blinks: false, skin: null },
  { open: '⌐■_■', shut: '⌐■_■', blinks: false, skin: null },
  { open: 'O_O', shut: '-_-', blinks: true, skin: null },
  { open: '♥‿♥', shut: '-‿-', blinks: true, skin: null },
  { open: '>_<', shut: '>_<', blinks: false, skin: null },
  { open: '-_-', shut: '-_-', blinks: false, skin: null },
  { open: 'ˇ෴ˇ', shut: '-෴-', blinks: true, skin: 'oklch(0.72 0.15 145)' },
]

export const AVATAR_FACES: readonly string[] = AVATARS.map(({ open }) => open)

export const AVATAR_COLORS: Readonly<Record<string, string | null>> = {
  yellow: null,
  teal: '#0E9488',
  coral: '#D96548',
  violet: '#8B72D8',
}

export const AVATAR_KEY = 'crv.bokoFace'
export const AVATAR_COLOR_KEY = 'crv.bokoColor'

export function normalizeAvatar(text: string): PageAvatar {
  const open = text.trim()
  const named = AVATARS.find((known) => known.open === open)
  if (named) return named
  // Only a face of three glyphs (eye, mouth, eye) can blink: in others the eyes are not known.
  const blinks = open.length === 3
  return { open, shut: blinks ? `-${open[1]}-` : open, blinks, skin: null }
}

export const avatarSkin = (text: string): string | null => normalizeAvatar(text).skin

/** The colour of that name; any other text is taken as a colour itself. */
export function normalizeAvatarColor(text?: string | null): string | null {
  const name = text?.trim()
  if (!text || !name) return null
  return Object.hasOwn(AVATAR_COLORS, name) ? (AVATAR_COLORS[name] ?? null) : text
}

let avatar: PageAvatar | null = null
let color: string | null = null
let pageRead = false
const listeners = new Set<() => void>()

function announce() {
  for (const listener of [...listeners]) listener()
}

export const getAvatar = (): PageAvatar | null => avatar
export const getAvatarColor = (): string | null => color

export function setAvatar(text: string | null): void {
  const next = text?.trim() ? normalizeAvatar(text) : null
  if (next?.open === avatar?.open) return
  avatar = next
  announce()
}

export function setAvatarColor(text: string | null): void {
  const next = normalizeAvatarColor(text)
  if (next === color) return
  color = next
  announce()
}

/** Hears of a new face and of a new colour alike. */
export function onAvatarChange(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

function textOf(event: Event): string | null {
  const { detail } = event as CustomEvent<unknown>
  return typeof detail === 'string' ? detail : null
}
const onFaceEvent = (event: Event) => setAvatar(textOf(event))
const onColorEvent = (event: Event) => setAvatarColor(textOf(event))

/** Reads the stored choice, once a page, and follows the page's events from then on. */
export function initAvatarFromPage(): void {
  if (pageRead || typeof window === 'undefined') return
  pageRead = true
  try {
    setAvatar(window.localStorage.getItem(AVATAR_KEY))
    setAvatarColor(window.localStorage.getItem(AVATAR_COLOR_KEY))
  } catch {
    // A browser may forbid the storage; the mascot then keeps its own looks.
  }
  window.addEventListener('qv:boko-face', onFaceEvent)
  window.addEventListener('qv:boko-color', onColorEvent)
}

export function resetAvatarForTests(): void {
  pageRead = false
  avatar = null
  color = null
  listeners.clear()
}
