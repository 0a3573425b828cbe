import type { AuthClient, HandoffStart, ServiceSession } from '../session/signInClient'

const USUAL_PAUSE_SECONDS = 3

interface HandoffEvents {
  /** The code was entered, and the next request sets the cookie. */
  beforeCookie(): Promise<void>
  onSignedIn(session: ServiceSession): void
  onExpired(): void
}

/** Asks whether the connection code was entered, until it was, has expired, or the returned function is called. */
export function watchHandoff(
  client: Pick<AuthClient, 'pollHandoff'>,
  { deviceCode, pollAfterSeconds = USUAL_PAUSE_SECONDS }: HandoffStart,
  { beforeCookie, onSignedIn, onExpired }: HandoffEvents,
): () => void {
  let stopped = false
  let timer: ReturnType<typeof setTimeout>

  const askAfter = (seconds: number) => {
    timer = setTimeout(ask, Math.max(1, seconds) * 1000)
  }
  const prepare = async () => {
    if (!stopped) await beforeCookie()
    // The form is closed: by now somebody else may be signed in, whose cookie a new one would replace.
    if (stopped) throw new Error('the hand-off was called off')
  }
  const ask = async () => {
    const answer = await client.pollHandoff(deviceCode, prepare).catch(() => null)
    if (stopped) return
    if (answer?.status === 'signed-in') onSignedIn(answer.session)
    else if (answer?.status === 'expired') onExpired()
    else askAfter(answer?.status === 'pending' ? answer.pollAfterSeconds : USUAL_PAUSE_SECONDS)
  }

  askAfter(pollAfterSeconds)
  return () => {
    stopped = true
    clearTimeout(timer)
  }
}
