/** What so many bytes add to the limit of a request: on a bad connection, each 10 KB take a second. */
export const transferMs = (bytes: number): number => bytes / 10
