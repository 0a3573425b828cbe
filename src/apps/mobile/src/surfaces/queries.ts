/*
 * Holds the requests for surfaces and the cache of the person's own list. That list has two
 * sources, the copy on the device and the service, and both fill the same cache entry; an answer
 * of the service is also written back to the copy. Every step that waits is tied to the owner it
 * began with, so one person's list does not end up with the next.
 */
import type { Transport } from '@corvane/core/bridge'
import { parseJson } from '@corvane/core/json'
import { findSurface, installSurface, listSurfaces, removeSurface } from '@corvane/core/surfaces/client'
import { installedSurfaces } from '@corvane/core/surfaces/surface'
import { useMutation, useQuery } from '@tanstack/react-query'
import { useEffect } from 'react'
import { once } from '../data/once'
import { queryClient } from '../data/queryClient'
import { useChange } from '../data/useChange'
import { http } from '../platform/http'
import { asPerson } from '../service/asPerson'
import { PERSON_WAITS_MS } from '../service/deadline'
import { APP_BASE_URL } from '../service/origins'
import { getSessionContext } from '../service/sessionContext'
import { ownerScope } from '../session/ownerScope'
import { surfaceCopy } from './surfaceCopy'

const MINE = ['surfaces', 'mine']

/** Surfaces belong to the person and not to a workspace, so the requests name no workspace. */
const authedFetch: Transport = (url, init) =>
  http(url, asPerson(init, { token: getSessionContext().token, orgId: null }))

const SERVICE = { base: APP_BASE_URL, fetchImpl: authedFetch, limitMs: PERSON_WAITS_MS }

async function fetchOwnSurfaces() {
  // Taken before the request, so that it stands for the person who asked and not for whoever is
  // signed in when the answer comes.
  const mine = ownerScope()
  const surfaces = await listSurfaces(SERVICE)
  if (!mine.ended) surfaceCopy.write(JSON.stringify(surfaces))
  return surfaces
}

function seedFromCopy(): () => void {
  const mine = ownerScope()
  let isWanted = true
  void surfaceCopy.read().then((json) => {
    // The read takes time, and meanwhile the effect may have been cleaned up, the owner may have
    // left or the service may have answered. A copy must not overwrite the newer list.
    if (!json || !isWanted || mine.ended || queryClient.getQueryData(MINE)) return
    // Marked as stale, so that the stored copy never counts as an answer of the service.
    queryClient.setQueryData(MINE, installedSurfaces(parseJson(json)), { updatedAt: 0 })
  })
  return () => {
    isWanted = false
  }
}

/** The person's installed surfaces: the device's copy until the service has answered. */
export function useOwnSurfaces(enabled: boolean) {
  useEffect(() => (enabled ? seedFromCopy() : undefined), [enabled])
  // An answer stays fresh for 30 seconds. The seeded copy is dated 0, so it is stale at once and
  // does not hold the request back.
  return useQuery({ queryKey: MINE, queryFn: fetchOwnSurfaces, enabled, staleTime: 30_000 })
}

export const useFindSurface = () => useMutation({ mutationFn: (code: string) => findSurface(code, SERVICE) })

export const useInstallSurface = () =>
  useMutation({
    // When the answer to an install is lost, the list settles it: a surface with this code counts
    // as installed, otherwise null says that nothing is known.
    mutationFn: ({ code, name }: { code: string; name?: string }) =>
      once(
        ['surface', code, name],
        () => installSurface(code, name, SERVICE),
        async () =>
          (await listSurfaces(SERVICE)).some((one) => one.code === code) ? { found: true as const } : null,
      ),
    onSuccess: ({ found }) => {
      if (found) void queryClient.invalidateQueries({ queryKey: MINE })
    },
  })

export const useRemoveSurface = () =>
  useChange(
    (id: string) => removeSurface(id, SERVICE),
    () => [MINE],
  )
