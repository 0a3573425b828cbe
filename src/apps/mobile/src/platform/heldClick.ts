/** On the phone a touch belongs to the control where it began, so nothing follows a hold. */
export const dropClickOfHold = (): void => undefined
