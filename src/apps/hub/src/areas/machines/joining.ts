/*
 * Hands out pairing codes to signed-in people and turns each into a machine at most once. The pair
 * route stores the person and space under a fresh code; later the new computer sends that code to
 * the open join route, where it is the only proof of whose machine this is. Both that route and
 * the `dialIn` command end in `join`, which adds the machine as `pending`, so a code alone does
 * not approve it.
 */
import type { Fields } from '@corvane/core/json'
import type { PairOffer } from '@corvane/core/machines/nodes'
import type { Area } from '../../area'
import { spaceOf, tellWatchers } from '../../fleet'
import { bodyOf, HttpError, textOf } from '../../http'
import { belongsTo, type Hub } from '../../hub'
import { type Machine, type Person, perWorld, THIS_COMPUTER } from '../../world'

const PAIR_LIFE_MS = 10 * 60_000

interface PairCode {
  person: Person
  spaceId: string | null
  expiresAt: number
}

const codesOf = perWorld(() => new Map<string, PairCode>())

/** How a new computer joins: a one-time code, an install line that carries it, and the first report. */
export function joining(hub: Hub) {
  // The caller has no session, so the code also decides the world: the worlds are searched for the
  // one that holds it.
  const join = (fields: Fields) => {
    const code = textOf(fields.code)
    const world = hub.worlds.find((one) => codesOf(one).has(code))
    const offer = world && codesOf(world).get(code)
    // Time is read from the world that issued the code. The end is exclusive: a code made at 0 is
    // refused from 600,000 ms on.
    if (!world || !offer || offer.expiresAt <= world.now()) {
      throw new HttpError(404, 'unknown_code', 'That pairing code is used up or has run out.')
    }
    // Deleted before the machine is made, so a second report with the same code gets the 404.
    codesOf(world).delete(code)
    const now = world.now()
    const name = textOf(fields.name).slice(0, 64) || 'new-machine'
    // Owner and space come from the stored offer, not from the report, so a new machine cannot
    // choose them. System names are lowered, which makes `Linux` and `linux` one. The first online
    // span opens at the moment of joining.
    const machine: Machine = {
      id: hub.makeId('node'),
      name,
      os: textOf(fields.os).toLowerCase(),
      arch: textOf(fields.arch).toLowerCase(),
      providers: {},
      createdAt: now,
      lastSeen: now,
      presence: 'online',
      status: 'pending',
      wakeable: false,
      roles: [],
      expect: 'sometimes',
      ownerId: offer.person.id,
      spaceId: offer.spaceId,
      computer: name === hub.computer.name ? THIS_COMPUTER : name,
      spans: [{ from: now, to: null }],
    }
    world.machines.push(machine)
    tellWatchers(hub, world, machine, 'device.pending')
    return { id: machine.id, status: machine.status }
  }

  return {
    open: {
      // A new machine reports here with its pairing code; it then waits for the person's yes.
      'POST /api/nodes/join': async (call) => Response.json(join(await bodyOf(call))),

      'GET /install/node': () =>
        new Response(INSTALLER, { headers: { 'content-type': 'text/plain; charset=utf-8' } }),
    },

    routes: {
      'POST /api/nodes/pair': (call, { world, person, spaceId: current }) => {
        // With `||` an empty `space=` falls back to the current space as well. A null space
        // belongs to no workspace, so the membership check is skipped for it.
        const spaceId = call.url.searchParams.get('space') || current
        if (spaceId && !belongsTo(world, person, spaceId)) {
          throw new HttpError(403, 'not_a_member', 'You are not in that workspace.')
        }
        const pairCode = hub.makeSecret(24)
        const expiresAt = world.now() + PAIR_LIFE_MS
        codesOf(world).set(pairCode, { person, spaceId, expiresAt })
        const { origin } = hub
        // The shell line downloads the script and passes it the origin and the code as arguments.
        // The Windows line needs no script: it posts to the join route itself.
        return Response.json({
          pairCode,
          expiresAt,
          installCommand: `curl -fsSL '${origin}/install/node' | sh -s -- --control '${origin}' --pair '${pairCode}'`,
          installCommandWindows: `Invoke-RestMethod -Method Post '${origin}/api/nodes/join' -Body (@{code='${pairCode}'; name=$env:COMPUTERNAME; os='win32'; arch=$env:PROCESSOR_ARCHITECTURE} | ConvertTo-Json)`,
          space: spaceOf(world, spaceId),
        } satisfies PairOffer)
      },
    },

    commands: {
      /** Lets a new machine dial in with the code of a pairing offer, as its install line does. */
      dialIn: (_world, code: string, machine: Pick<Machine, 'name' | 'os' | 'arch'>) =>
        join({ code, ...machine }),
    },
  } satisfies Area
}

/** What the install line runs on the new machine: it reports once, and this hub plays its runner. */
const INSTALLER = `set -eu
control='' pair=''
while [ $# -gt 1 ]; do
  case "$1" in
    --control) control=$2 ;;
    --pair) pair=$2 ;;
  esac
  shift 2
done
json=$(printf '{"code":"%s","name":"%s","os":"%s","arch":"%s"}' "$pair" "$(uname -n)" "$(uname -s)" "$(uname -m)")
curl -fsS -H 'content-type: application/json' -d "$json" "$control/api/nodes/join" >/dev/null
echo 'This machine has dialled in. Approve it in the app.'
`
