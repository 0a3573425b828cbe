import { act } from '@testing-library/react-native'

/**
 * For what must not happen: lets all end that the fakes have set going. They take turns of the event loop and no time,
 * so a busy computer changes nothing.
 */
export const untilCalm = (): Promise<void> =>
  act(async () => {
    for (let turn = 0; turn < 20; turn += 1) await new Promise((next) => setTimeout(next))
  })
