/** Asks Apple who the person is; the answer is bound to the hashed nonce. */
type AppleSignIn = (hashedNonce: string) => Promise<{ identityToken: string | null }>

/** Apple's own sign-in sheet. Neither Android nor a browser has one; a build for Apple's devices sets it here. */
export const appleSignIn: AppleSignIn | null = null
