import { platformFetch } from '../bridge'
import { apiConfig } from '../machines/runner'
import { jsonOf, peer, type RequestOptions } from '../peer'
import { asSent, block, field, number, or, rows } from '../read'

const WITH_COOKIES = { init: { credentials: 'include' } } as const

const grants = field('grants', rows(asSent<unknown>))
const earlyCount = block({ taken: or(number, 0), limit: or(number, 100) })

/** A refusal reads like an empty answer: achievements are never worth an error on a screen. */
async function ask(method: string, path: string, request?: RequestOptions): Promise<unknown> {
  const answer = await peer({ base: apiConfig().base, transport: platformFetch }).answer(
    method,
    path,
    request,
  )
  return answer.ok ? jsonOf(answer) : null
}

export const fetchAchievements = async () => grants(await ask('GET', '/api/achievements', WITH_COOKIES))

export const claimAchievement = async (slug: string) =>
  grants(await ask('POST', '/api/achievements/claim', { ...WITH_COOKIES, body: { slug } }))

/** How many of the limited early places are still free. */
export async function earlyLeft(): Promise<{ taken: number; limit: number; left: number }> {
  const { taken, limit } = earlyCount(await ask('GET', '/api/achievements/early'))
  return { taken, limit, left: Math.max(0, limit - taken) }
}
