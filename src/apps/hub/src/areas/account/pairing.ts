/*
 * Signs a phone in with a one-time code that a signed-in browser shows as a QR code. `makeLink`
 * notes for whom the code was made, the phone may peek at the account behind it, and redeeming
 * swaps it for a device credential. The codes of all worlds share one map, because the phone is
 * not signed in yet and the code alone must lead to its world and person. They are held in memory
 * and end with the hub.
 */
import { toQR } from 'toqr'
import type { Area } from '../../area'
import { machinesFor } from '../../fleet'
import { bodyOf, HttpError, textOf } from '../../http'
import type { Hub } from '../../hub'
import { escaped, page } from '../../page'
import { type Person, THIS_COMPUTER, type World } from '../../world'

const PHONE_CODE_LIFE_MS = 5 * 60_000

/**
 * `spaceId` is the workspace the phone will open, null for none. `madeAt` is in the time of
 * `world`, so it compares only with that world's clock.
 */
interface PhoneCode {
  world: World
  person: Person
  spaceId: string | null
  madeAt: number
  used: boolean
}

/** Signing a phone in with the code that this computer shows. */
export function pairing(hub: Hub) {
  const codes = new Map<string, PhoneCode>()

  const makeLink = (world: World, person: Person, spaceId: string | null) => {
    const code = hub.makeSecret(24)
    codes.set(code, { world, person, spaceId, madeAt: world.now(), used: false })
    return { code, link: `${hub.origin}/link/pair?c=${code}` }
  }
  // A used code stays in the map but is answered like one that never was, so callers cannot tell
  // the two apart.
  const find = (code: string) => {
    const found = codes.get(code)
    return found && !found.used ? found : null
  }
  // A code made at 0 is still good at 299,999 ms and has run out at 300,000.
  const hasRunOut = (one: PhoneCode) => one.world.now() - one.madeAt >= PHONE_CODE_LIFE_MS

  return {
    open: {
      'POST /api/auth/pair/peek': async (call) => {
        // Looking leaves the code unused, so the phone can show whose account it is before it
        // redeems.
        const found = find(textOf((await bodyOf(call)).code))
        if (!found || hasRunOut(found))
          throw new HttpError(404, 'unknown', 'That code is not valid any more.')
        return Response.json({ email: found.person.email, from: hub.computer.name })
      },

      'POST /api/auth/pair/redeem': async (call) => {
        const { code, name } = await bodyOf(call)
        const found = find(textOf(code))
        if (!found) throw new HttpError(404, 'used', 'That code was already used.')
        if (hasRunOut(found)) throw new HttpError(410, 'expired', 'That code has run out.')
        // Nothing is awaited between `find` and this line, so of two phones that bring the same
        // code at once only one gets in. An `await` in between would let both pass.
        found.used = true
        const { world, person, spaceId } = found
        const device = hub.admit('device', world, person, {
          spaceId,
          name: textOf(name).slice(0, 64),
          address: call.address,
          userAgent: call.headers.get('user-agent') ?? '',
        })
        // The list depends on the person and workspace of the code; `nodeId` is null when this
        // computer is not in it.
        const here = machinesFor(found).find(({ computer }) => computer === THIS_COMPUTER)
        return Response.json({
          token: device.secret,
          nodeId: here?.id ?? null,
          orgId: spaceId,
          email: person.email,
          from: hub.computer.name,
        })
      },

      // The link of the QR code: the app on a phone takes it itself, in a browser the web build goes on.
      'GET /link/pair': (call) => {
        const code = call.url.searchParams.get('c') ?? ''
        const location = code ? `/pair?c=${encodeURIComponent(code)}` : '/pair'
        return new Response(null, { status: 302, headers: { location } })
      },

      'GET /link/phone': (call) => {
        const found = hub.findCredential(call)
        // A device token or an API key is sent to sign in just like a stranger, so a phone cannot
        // use its token to let in another phone.
        if (found?.kind !== 'session') {
          return new Response(null, { status: 302, headers: { location: '/link?next=phone' } })
        }
        const { code, link } = makeLink(found.world, found.person, found.spaceId)
        return page(
          'Connect a phone',
          `<p>Scan this with the app. The phone signs in as <strong>${escaped(found.person.email)}</strong>
          and opens this computer.</p>${drawQr(link)}<p><a href="/link/pair?c=${code}">${escaped(link)}</a></p>
          <p>The code works once, for five minutes.</p>`,
        )
      },
    },
    commands: {
      /** What the signed-in computer shows to a phone. */
      pairLink: (world, { workspace }: { workspace?: string } = {}) =>
        makeLink(world, world.people[0], world.workspaces.find((one) => one.name === workspace)?.id ?? null),
    },
  } satisfies Area
}

function drawQr(text: string): string {
  // The cells come as one flat list, row after row, so the side is the square root: 441 cells make
  // 21 by 21.
  const cells = toQR(text)
  const side = Math.sqrt(cells.length)
  let path = ''
  for (const [at, dark] of cells.entries()) {
    // The 4 leaves the quiet margin that scanners need. With a side of 21, cell 22 is column 1 of
    // row 1 and is drawn at 5 5, in a picture 29 wide.
    if (dark) path += `M${(at % side) + 4} ${Math.floor(at / side) + 4}h1v1h-1z`
  }
  const size = side + 8
  return `<svg viewBox="0 0 ${size} ${size}" role="img" aria-label="QR code" shape-rendering="crispEdges">
    <path fill="#fff" d="M0 0h${size}v${size}H0z"/><path d="${path}"/></svg>`
}
