/*
 * Turns the state of the session, the selected machine and the person's own lists into one flat
 * list of tiles. Catalogue places come first and are there for everybody; surfaces, the tile that
 * adds one, and workspaces follow after a sign-in. Nothing is kept between calls, so a changed
 * input needs a new call.
 */
import type { WorkspaceEntry } from '@corvane/core/machines/workspaces'
import { links } from '../../controls/frame/links'
import type { StringKey } from '../../languages/strings'
import { SURFACES } from './catalogue'
import { type InstalledSurface, ownSurfaces } from './ownSurfaces'

/** One tile of the switcher. */
export interface Cell {
  /**
   * Prefixes keep the sources apart: a workspace named "machine" gets "ws:machine" and cannot
   * collide with the catalogue's "machine".
   */
  readonly key: string
  readonly label: string
  readonly hint: string
  readonly icon: string
  readonly keywords: readonly string[]
  readonly group: 'work' | 'own' | 'repos' | 'me'
  readonly href: string
  readonly badge?: number
  /** The place plays a demo for now. */
  readonly demo?: boolean
  readonly accent?: boolean
}

/** The groups in the order in which they are shown, with their captions. */
export const GROUPS: ReadonlyMap<Cell['group'], StringKey> = new Map([
  ['work', 'nav.groupWork'],
  ['own', 'nav.groupOwn'],
  ['repos', 'nav.groupRepos'],
  ['me', 'nav.groupMe'],
])

interface Offer {
  t: (key: StringKey) => string
  signedIn: boolean
  /** How the selected machine is; null without one. */
  machine: string | null
  approvals: number
  surfaces: readonly InstalledSurface[]
  workspaces: readonly WorkspaceEntry[]
}

/**
 * Not passed through t, so both languages' words are there whichever one is chosen.
 */
const ADD_SURFACE_WORDS = ['add', 'surface', 'code', 'добавить', 'поверхность', 'код']

/** Every place that can be opened right now. */
export function switcherCells({ t, signedIn, machine, approvals, surfaces, workspaces }: Offer): Cell[] {
  const places = SURFACES.map(
    ({ id, label, hint, icon, keywords, group, href, demoWithoutMachine }): Cell => ({
      key: id,
      label: t(label),
      hint: (id === 'machine' && machine) || t(hint),
      icon,
      keywords,
      group,
      href,
      badge: id === 'zavivedod' ? approvals : 0,
      demo: demoWithoutMachine && machine === null,
      accent: id === 'desktop',
    }),
  )
  // Surfaces and workspaces that were passed in are ignored here, the adding tile included.
  if (!signedIn) return places

  const own = ownSurfaces(surfaces).map(
    ({ id, label, hint, icon, keywords, href }): Cell => ({
      key: id,
      label,
      hint,
      icon,
      keywords,
      group: 'own',
      href,
    }),
  )
  const add: Cell = {
    key: 'own:add',
    label: t('surface.add'),
    hint: t('surface.codeHint'),
    icon: 'plus',
    keywords: ADD_SURFACE_WORDS,
    group: 'own',
    href: '/s/add',
  }
  // Empty parts are filtered out before joining: branch "dev" without changes gives "dev", and
  // neither branch nor changes gives an empty hint without a stray separator.
  const repos = workspaces.map(
    ({ id, branch, dirty }): Cell => ({
      key: `ws:${id}`,
      label: id,
      hint: [branch, dirty && t('nav.repoDirty')].filter(Boolean).join(' · '),
      icon: 'branch',
      keywords: [id, branch ?? ''].filter(Boolean).map((word) => word.toLowerCase()),
      group: 'repos',
      href: links.files({ ws: id }),
    }),
  )
  return [...places, ...own, add, ...repos]
}
