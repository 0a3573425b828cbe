import { links } from '../../controls/frame/links'

/** A surface that the person installed, as far as the switcher shows it. */
export interface InstalledSurface {
  readonly id: string
  readonly name: string
  /** The code under which it is shared. */
  readonly code: string
  readonly icon: string
  /** The person's own order. */
  readonly ord: number
}

interface OwnSurfaceEntry<Surface extends InstalledSurface> {
  readonly id: string
  readonly label: string
  readonly hint: string
  readonly icon: string
  readonly href: string
  readonly keywords: readonly string[]
  readonly surface: Surface
}

const wordsOf = (label: string): string[] =>
  label
    .toLowerCase()
    .split(/[\s·—/,.:;()-]+/)
    .filter(Boolean)

/** The person's installed surfaces as places of the switcher, in their own order. */
export function ownSurfaces<Surface extends InstalledSurface>(
  surfaces: readonly Surface[] | null | undefined,
): OwnSurfaceEntry<Surface>[] {
  return [...(surfaces ?? [])]
    .sort((a, b) => a.ord - b.ord)
    .map((surface) => {
      const label = surface.name.trim() || surface.code
      return {
        id: `own:${surface.id}`,
        label,
        hint: surface.code,
        icon: surface.icon,
        href: links.surface(surface.id),
        keywords: [...new Set([...wordsOf(label), surface.code.toLowerCase()])],
        surface,
      }
    })
}
