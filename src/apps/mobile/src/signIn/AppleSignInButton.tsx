/*
 * Draws the Apple button and runs one sign-in at a time behind it. A press makes a fresh nonce,
 * gives Apple its digest, and passes the returned token on with the nonce itself. The outcome
 * reaches the owner through one of three callbacks: token, cancel or error.
 */
import { fieldsOf } from '@corvane/core/json'
import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { useEffect, useRef, useState } from 'react'
import { StyleSheet } from 'react-native'
import { Press } from '../controls/Press'
import { Txt } from '../controls/Txt'
import { defineCopy } from '../languages/defineCopy'
import { appleSignIn } from '../platform/appleSignIn'
import { randomId } from '../platform/random'
import { useTheme } from '../theme/useTheme'

/** Whether this device has Apple's own way of signing in. */
export const appleSignInAvailable = async (): Promise<boolean> => appleSignIn !== null

export function useAppleSignInAvailable(): boolean {
  // False until the answer is there, so the first render never shows the button as available.
  const [available, setAvailable] = useState(false)
  useEffect(() => {
    void appleSignInAvailable().then(setAvailable)
  }, [])
  return available
}

const useLabel = defineCopy({ en: 'Sign in with Apple', ru: 'Войти с Apple' })

interface AppleSignInButtonProps {
  onToken: (identityToken: string, nonce: string) => void
  onCancel: () => void
  onError: (failure: unknown) => void
  disabled?: boolean
}

export function AppleSignInButton({ onToken, onCancel, onError, disabled }: AppleSignInButtonProps) {
  const { scheme } = useTheme()
  const label = useLabel()
  // A ref changes at once, whereas state would wait for a render and let a quick second tap
  // through.
  const asking = useRef(false)
  const [fill, ink] = scheme === 'dark' ? ['#ffffff', '#000000'] : ['#000000', '#ffffff']

  async function ask(): Promise<void> {
    // Apple sees only the digest, so a token that leaks on its way serves nobody who lacks the nonce.
    const nonce = randomId() + randomId()
    // Needs appleSignIn to exist, so draw the button only where useAppleSignInAvailable gives
    // true.
    const { identityToken } = await appleSignIn!(bytesToHex(sha256(utf8ToBytes(nonce))))
    if (!identityToken) throw new Error('apple_no_identity_token')
    onToken(identityToken, nonce)
  }
  const press = () => {
    if (asking.current) return
    asking.current = true
    ask()
      .catch((failure) => {
        // Closing Apple's dialog is a choice and not a failure, so it is told apart by its code.
        if (fieldsOf(failure).code === 'ERR_REQUEST_CANCELED') onCancel()
        else onError(failure)
      })
      .finally(() => {
        // Released after success and failure alike, so that the person can try again.
        asking.current = false
      })
  }

  return (
    <Press
      shrinks
      aria-label={label}
      disabled={disabled}
      onPress={press}
      style={[styles.frame, { backgroundColor: fill }]}
    >
      <Txt fixed font="semibold" color={ink} size={16}>
        {label}
      </Txt>
    </Press>
  )
}

const styles = StyleSheet.create({
  frame: { height: 48, borderRadius: 14, alignItems: 'center', justifyContent: 'center' },
})
