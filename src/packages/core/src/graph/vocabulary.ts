/*
 * Holds the fixed words for blocks, effects, costs and exposure, with the predicates that test
 * values against them. The list checks accept a value of any type and answer false for an unknown
 * one, so callers can pass unchecked input.
 */
import type { BlockCapability, GraphBlock } from './blockGraph'

export const EFFECT_LLM_INFER = 'llm.infer'
export const EFFECT_LLM_EMBED = 'llm.embed'
export const EFFECT_HUMAN_APPROVAL = 'human.approval'
export const EFFECT_ENTROPY_RANDOM = 'entropy.random'
export const CAPABILITY_CLASS_PREFIX = 'class:'
/**
 * Matched by family, not by full id, so "llm.infer" and "llm.embed" both count through "llm", as
 * would any other "llm." action.
 */
export const NON_DETERMINISTIC_EFFECT_FAMILIES = ['entropy', 'human', 'llm'] as const

export const RESOURCE_KINDS = ['compute', 'data', 'repository', 'integration'] as const
export const LOGIC_KINDS = ['deterministic', 'non-deterministic'] as const
export const BLOCK_KINDS = [...RESOURCE_KINDS, ...LOGIC_KINDS] as const
export const BLOCK_SIDES = ['pure', 'effect'] as const
export const COST_MODELS = ['free', 'fixed', 'metered'] as const
export const BLOCK_LANGUAGES = ['typescript', 'javascript', 'python', 'wasm'] as const
export const EXPOSURE_STATUSES = ['local', 'leaves', 'undecided'] as const

/**
 * Widened to `unknown` because `includes` on a constant tuple accepts only that tuple's own
 * literals.
 */
const isAmong = (known: readonly unknown[], value: unknown) => known.includes(value)

/** An effect id has the form family.action. */
export const effectFamily = (effect: string): string => effect.split('.', 1)[0] ?? ''

export const effectIsNonDeterministic = (effect: string): boolean =>
  isAmong(NON_DETERMINISTIC_EFFECT_FAMILIES, effectFamily(effect))

export const isNonDeterministic = (block: { kind?: unknown }): boolean => block.kind === 'non-deterministic'
export const isResourceKind = (kind: unknown): boolean => isAmong(RESOURCE_KINDS, kind)
export const isLogicKind = (kind: unknown): boolean => isAmong(LOGIC_KINDS, kind)
export const sideIsPriced = (side: unknown): boolean => side === 'effect'
export const isKnownBlockLanguage = (language: unknown): boolean => isAmong(BLOCK_LANGUAGES, language)
/**
 * Accepts any non-empty text, including languages that `isKnownBlockLanguage` does not list.
 */
export const isBlockLanguage = (language: unknown): boolean => typeof language === 'string' && language !== ''

export const hasCodedBody = ({ language }: Pick<GraphBlock, 'language'>): boolean =>
  language !== undefined && language !== null

/** The class that a scope such as "class:reasoning" names. */
export function capabilityClass({ scope }: Pick<BlockCapability, 'scope'>): string | null {
  const namesClass = typeof scope === 'string' && scope.startsWith(CAPABILITY_CLASS_PREFIX)
  // "class:fast" gives "fast". A bare "class:" slices to "", which `||` turns into null like a
  // scope without the prefix.
  return (namesClass && scope.slice(CAPABILITY_CLASS_PREFIX.length)) || null
}
