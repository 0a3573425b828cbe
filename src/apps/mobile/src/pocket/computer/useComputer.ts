import { useMemo } from 'react'
import { useRouteParams } from '../../controls/frame/useRouteParams'
import { relayBase, relayToken } from '../../data/relay'
import { useAutoSelectNode } from '../../data/useAutoSelectNode'
import type { Computer } from '../runProject'
import { computerExecutor } from './computerExecutor'
import { directDoorFromLink } from './directDoor'

/** The computer that the link names, else the selected machine. Kept between renders, because it remembers its route. */
export function useComputer(): Computer | null {
  const door = directDoorFromLink(useRouteParams('computer', 'pass'))
  const { node } = useAutoSelectNode()
  return useComputerAt(
    door ? 'direct' : node?.id,
    door ? door.base.replace(/^\w+:\/\//, '') : node?.name,
    door?.base,
    door?.pass,
  )
}

/** Takes plain texts, so that a fresh record of the same machine changes nothing. */
function useComputerAt(nodeId?: string, name?: string | null, base?: string, pass?: string): Computer | null {
  return useMemo(() => {
    if (!nodeId) return null
    const direct = base && pass ? { base, pass } : null
    const target = { nodeId, name: name || 'your computer' }
    return {
      name: name || null,
      executor: computerExecutor(target, { relayBase, token: relayToken, direct }),
    }
  }, [nodeId, name, base, pass])
}
