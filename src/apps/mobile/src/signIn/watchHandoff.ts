import type { AuthClient, HandoffStart, ServiceSession } from '../session/signInClient'

const USUAL_PAUSE_SECONDS = 3

interface HandoffEnd {
  onSignedIn(session: ServiceSession): void
  onExpired(): void
}

/** Asks whether the connection code was entered, until it was, has expired, or the returned function is called. */
export function watchHandoff(
  client: Pick<AuthClient, 'pollHandoff'>,
  { deviceCode, pollAfterSeconds = USUAL_PAUSE_SECONDS }: HandoffStart,
  { onSignedIn, onExpired }: HandoffEnd,
): () => void {
  let stopped = false
  let timer: ReturnType<typeof setTimeout>

  const askAfter = (seconds: number) => {
    timer = setTimeout(ask, Math.max(1, seconds) * 1000)
  }
  const ask = async () => {
    const answer = await client.pollHandoff(deviceCode).catch(() => null)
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
