/** Nothing runs for a page that is closed. */
export function defineNotificationTask(_work: (sent: unknown) => Promise<void>): void {}
