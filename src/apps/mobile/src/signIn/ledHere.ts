let isLed = false

/** Whoever is not signed in is led to the sign-in screen, which then closes by itself once somebody is. */
export function leadToSignIn(): void {
  isLed = true
}

/** Tells the sign-in screen, once, whether the person was led there. */
export function wasLedHere(): boolean {
  const was = isLed
  isLed = false
  return was
}
