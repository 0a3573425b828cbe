import { inTurnBy } from './serialQueue'

/** Runs the work of each name one after the other. The phone has one copy of the app, so that is all there is to it. */
export const inOneTab: <T>(name: string, work: () => Promise<T>) => Promise<T> = inTurnBy
