/** The app path that the address of the web page stands for; null on the phone, which has no page. */
export const pageLink = (): string | null => null
