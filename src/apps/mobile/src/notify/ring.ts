import { servicePeer } from '../service/service'

const account = servicePeer({ as: 'account' })

/** Tells the service whether this phone is to be rung for a machine, and gives whether it took that. */
export async function setRing(
  machine: { id: string; name: string } | null,
  notify: boolean,
): Promise<boolean> {
  if (!machine) return false
  return account
    .tell('POST', '/api/island', { body: { machine: machine.id, name: machine.name, notify } })
    .then(
      () => true,
      () => false,
    )
}
