export const laneOf = (target: string): 'cloud' | 'phone' | 'other' =>
  target === 'cloud' || target === 'phone' ? target : 'other'

/** A phone model's label without its quantisation and the version of its family. */
export const shortModel = (label: string): string =>
  label
    .replace(/ · Q\w+$/i, '')
    .replace(/^Qwen \d+(?:\.\d+)? /, 'Qwen ')
    .trim()

interface PhoneLane {
  ru: boolean
  /** The device can run models at all. */
  supported: boolean
  ready: boolean
  model?: string | null
}

export function phoneLaneLabel({ ru, supported, ready, model }: PhoneLane): string {
  const base = ru ? 'На телефоне' : 'On this phone'
  if (!supported) return `${base} · ${ru ? 'в приложении' : 'in the app'}`
  if (ready && model) return `${base} · ${shortModel(model)}`
  return `${base} · ${ru ? 'скачать модель' : 'get a model'}`
}

export const starterQuestions = (ru: boolean): string[] =>
  ru
    ? ['Что сейчас на моих машинах?', 'Что ждёт моего решения?', 'Помоги спланировать день']
    : ['What is running on my machines?', 'What needs my decision?', 'Help me plan my day']

const OUT_OF_REACH =
  /\b(?:402|429|50[234])\b|xhr 0\b|network|offline|timeout|timed out|limit|quota|credit|insufficient|overloaded|unavailable|failed to fetch/i

/** Whether the cloud could not be reached or its quota is used up: then the phone's model may answer instead. */
export const cloudFailureWantsLocal = (message: string): boolean =>
  !/abort/i.test(message) && OUT_OF_REACH.test(message)

/** Whether the connection to the cloud broke, unlike an error that the service itself reported. */
export const isLostConnection = (message: string): boolean => /^(?:network|sse timeout)/i.test(message)
