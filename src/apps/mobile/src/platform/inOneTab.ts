/** The phone has one copy of the app, and nothing to wait for. */
export const inOneTab = <T>(_name: string, work: () => Promise<T>): Promise<T> => work()
