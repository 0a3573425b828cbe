/**
 * A shadow below (or, with a negative offset, above) a control. The radius is measured as the phone's own
 * drawing measures it: the blur of a style sheet is twice that.
 */
export const shadow = (color: string, radius: number, offset: number): string =>
  `0px ${offset}px ${radius * 2}px ${color}`
