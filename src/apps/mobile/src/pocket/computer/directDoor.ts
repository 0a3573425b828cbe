import { isOurOrigin } from '../../service/origins'

export interface DirectDoor {
  base: string
  pass: string
}

type Parameter = string | string[] | undefined

const first = (parameter: Parameter) => [parameter].flat()[0] ?? ''

/** The door that a link names. It must be on one of our own hosts, because the person's project is sent there. */
export function directDoorFromLink(params: { computer?: Parameter; pass?: Parameter }): DirectDoor | null {
  const address = first(params.computer).trim()
  const pass = first(params.pass)
  return pass && isOurOrigin(address) ? { base: new URL(address).origin, pass } : null
}
