/** A browser follows the time zone by itself. */
export const restartInNewZone =
  (_isBusy: () => boolean): (() => void) =>
  () =>
    undefined
