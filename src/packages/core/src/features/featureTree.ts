import { filled, list, maybe, number, or, type Read, type Reader, record, rows, text } from '../read'

/** Something that a repository does, and the files that do it. */
export interface Feature {
  id: string
  name: string
  does?: string
  /** File paths. */
  members: string[]
  children?: Feature[]
  /** What it reaches outside the repository. */
  outward?: string[]
  /** How it came about, such as "declared" or "inferred". */
  source: string
}

const feature: Reader<Feature> = record(
  {
    id: filled,
    name: or(text, ''),
    does: maybe(text),
    members: rows(text),
    children: maybe(list((child) => feature(child))),
    outward: maybe(list(text)),
    source: or(text, ''),
  },
  { keepRest: true },
)

const featureLink = record({ from: text, to: text, kind: or(text, '') }, { keepRest: true })
export type FeatureLink = Read<typeof featureLink>

export const featureTree = record(
  { version: or(number, 1), features: list(feature), links: maybe(list(featureLink)) },
  { keepRest: true },
)
export type FeatureTree = Read<typeof featureTree>
