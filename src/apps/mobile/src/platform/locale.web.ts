/** The language of the browser. Its date formatter would name the same, but takes a tenth of the start to load. */
export const localeTags = (): string[] => (navigator.language ? [navigator.language] : [])
