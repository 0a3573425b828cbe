/**
 * Decides whether a typed handle is acceptable, and turns a failed profile step into one sentence
 * for the person. A refusal is tried first as a lost connection, then by its code, then by
 * patterns in its message, and last by the step that failed. The rule allows one leading character
 * plus 1 to 23 more, and expects text that is already trimmed and in lower case.
 */
export const HANDLE_RULE = /^[a-z0-9][a-z0-9_-]{1,23}$/
export const HANDLE_HINT =
  '2 to 24 characters: letters, digits, hyphen or underscore. It starts with a letter or a digit.'

/**
 * Blanks inside stay, so "a b" still fails the rule, while " Ann_B-2 " becomes "ann_b-2" and fits.
 */
export const cleanHandle = (typed: string): string => typed.trim().toLowerCase()
export const handleFits = (typed: string): boolean => HANDLE_RULE.test(cleanHandle(typed))

/** A step of the profile that did not go through. */
export interface ProfileRefusal {
  code?: string
  message?: string
  /** What was being done. "load" and "draw" fail with sentences of their own. */
  step?: string
}

/**
 * The keys are also the list of known codes: a key added here is recognised at once, without a
 * pattern.
 */
export const PROFILE_REFUSALS = {
  bad_handle: `A handle is ${HANDLE_HINT}`,
  handle_taken: 'That handle is taken. Pick another one.',
  bad_avatar: 'That file is not a picture we can use. Pick a photo, or one of the cube faces.',
  avatar_too_big: 'That picture is too large. An avatar is 256 px a side: pick a smaller one.',
  bad_face: 'That face is not one of the cube faces. Pick one from the row.',
  bad_boko_name: 'That name does not fit your companion. Try a shorter, plain one.',
  boko_name_cooldown: 'Your companion keeps its name for a day. You can rename it tomorrow.',
  bad_persona: 'Pick one of the personas from the list.',
  image_unconfigured: 'Drawing an avatar is not available here yet. Upload a photo or pick a cube face.',
  image_failed: 'The drawing did not come out. Try again, or upload a photo.',
} as const

type RefusalCode = keyof typeof PROFILE_REFUSALS

/** For a refusal without a known code: the first pattern that its message matches names one. */
export const REFUSAL_PATTERNS: readonly [RegExp, RefusalCode][] = [
  [/is taken/i, 'handle_taken'],
  [/handle is 2.{1,3}24 characters/is, 'bad_handle'],
  [/256 px a side/i, 'avatar_too_big'],
  [/inline image/i, 'bad_avatar'],
  [/keeps its name for a day/i, 'boko_name_cooldown'],
  [/no image model/i, 'image_unconfigured'],
  [/returned nothing to show/i, 'image_failed'],
  [/persona is one of/i, 'bad_persona'],
]

const NO_NETWORK = /failed to fetch|networkerror|network request failed|load failed|unreachable|offline/i

/**
 * Looks at own keys only. With the "in" operator a code such as "constructor" would pass, and the
 * lookup would give a function instead of a sentence.
 */
const isKnown = (code: string): code is RefusalCode => Object.hasOwn(PROFILE_REFUSALS, code)

/** One sentence for the person. */
export function profileRefusalLine({ code = '', message = '', step }: ProfileRefusal): string {
  // Comes before the code, so "handle_taken" with the message "Failed to FETCH" still reads as a
  // connection problem.
  if (NO_NETWORK.test(message)) return 'We could not reach Corvane. Check your connection and try again.'
  // An unknown code does not end the search: "conflict" with "ann is taken" becomes handle_taken
  // through the first pattern.
  const known = isKnown(code) ? code : REFUSAL_PATTERNS.find(([pattern]) => pattern.test(message))?.[1]
  if (known) return PROFILE_REFUSALS[known]
  if (step === 'load') return 'Your profile did not load.'
  return step === 'draw' ? PROFILE_REFUSALS.image_failed : 'That did not go through. Try again in a moment.'
}
