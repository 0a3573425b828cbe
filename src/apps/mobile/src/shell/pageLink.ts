/** The path that the address of the page stands for as a link from outside; the phone has no page. */
export const pageLink = (): string | null => null
