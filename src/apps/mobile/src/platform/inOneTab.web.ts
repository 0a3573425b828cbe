/**
 * Runs the work once no other tab is at work of the same name, so that what all tabs have stored is sent by one of them.
 * Pages without a secure address have no locks.
 */
export const inOneTab = <T>(name: string, work: () => Promise<T>): Promise<T> =>
  navigator.locks ? navigator.locks.request<Promise<T>>(`corvane.${name}`, work) : work()
