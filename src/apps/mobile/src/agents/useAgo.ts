import { useClock } from '../controls/useClock'
import { useT } from '../languages/useT'
import { agoOf } from './labels'

/** Turns an ISO time into words such as "5 min ago", which keep up with the clock; empty for no time. */
export function useAgo(): (time: string | null | undefined) => string {
  const t = useT()
  const now = useClock(30_000)
  return (time) => {
    const ago = agoOf(time, now)
    if (!ago) return ''
    return ago.unit === 'justNow' ? t('conn.ago.justNow') : `${ago.n} ${t(`conn.ago.${ago.unit}`)}`
  }
}
