import type { Area } from '../../area'
import { bodyOf, HttpError, noContent } from '../../http'
import { ownerOf, perPerson } from '../../world'

interface Choices {
  diagnostics: boolean
  analytics: boolean
}

/** The account terms, and what the phones tell about themselves where the person allows it. */
export function consent() {
  // A person begins with the terms accepted and nothing shared; `setConsent(null)` has them asked for.
  const stateOf = perPerson(() => ({
    current: { diagnostics: false, analytics: false } as Choices | null,
    phones: new Map<unknown, unknown>(),
  }))
  return {
    routes: {
      'GET /api/consent': (_call, me) => {
        const { current } = stateOf(me)
        return Response.json({ needed: !current, current })
      },
      'POST /api/consent': async (call, me) => {
        const { termsAccepted, ageConfirmed, diagnostics, analytics } = await bodyOf(call)
        if (termsAccepted !== true || ageConfirmed !== true) {
          throw new HttpError(400, 'terms_required', 'Accept the terms and confirm your age.')
        }
        const current = { diagnostics: diagnostics === true, analytics: analytics === true }
        stateOf(me).current = current
        return Response.json({ needed: false, current })
      },
      'POST /api/phones/inventory': async (call, me) => {
        const { current, phones } = stateOf(me)
        if (!current?.diagnostics) throw new HttpError(403, 'no_consent', 'Diagnostics are not shared.')
        const report = await bodyOf(call)
        phones.set(report.installId, report)
        return noContent()
      },
    },
    commands: {
      /** What the person has agreed to; null for terms that are still to be accepted. */
      setConsent: (world, current: Choices | null) => {
        stateOf(ownerOf(world)).current = current
      },
      /** The latest report of each install. */
      inventories: (world) => [...stateOf(ownerOf(world)).phones.values()],
    },
  } satisfies Area
}
