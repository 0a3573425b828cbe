import { router, useIsFocused } from 'expo-router'
import { useEffect, useEffectEvent, useState } from 'react'
import { useRouteParams } from '../controls/frame/useRouteParams'
import { useApprovalMemory } from './approvalMemory'
import { rereadAsks } from './askQueries'
import type { Blade } from './useBlade'
import { askKey } from './verdictQueue'

const SPOTLIGHT_MS = 4000

/** Follows a link to an ask: gives its id while its card is marked, or calls `onGone` when it is open no more. */
export function useLinkedAsk(
  { asks, loading, offline, asksFailed }: Blade,
  onGone: () => void,
): string | null {
  const params = useRouteParams('ask', 'step')
  const wanted = params.ask.trim() || params.step.trim()
  const isReady = useIsFocused() && !loading
  const isListed = asks.some(({ id }) => id === wanted)
  const isFailing = offline || asksFailed
  const [spotlight, setSpotlight] = useState<{ id: string } | null>(null)

  const arrive = useEffectEvent((isOpen: boolean) => {
    router.setParams({ ask: '', step: '' })
    if (isOpen) setSpotlight({ id: wanted })
    else onGone()
  })

  // biome-ignore lint/correctness/useExhaustiveDependencies: a link whose read failed is tried again when the asks recover
  useEffect(() => {
    if (!wanted || !isReady) return
    if (isListed) return arrive(true)
    // The ask may have come after the list was read.
    let isCurrent = true
    rereadAsks().then(
      (open) => {
        const isQueued = useApprovalMemory.getState().queue.some(({ key }) => key === askKey(wanted))
        if (isCurrent) arrive(!isQueued && open.some(({ id }) => id === wanted))
      },
      () => undefined,
    )
    return () => {
      isCurrent = false
    }
  }, [wanted, isReady, isListed, isFailing])

  useEffect(() => {
    if (!spotlight) return
    const timer = setTimeout(() => setSpotlight(null), SPOTLIGHT_MS)
    return () => clearTimeout(timer)
  }, [spotlight])

  return spotlight?.id ?? null
}
