import type { FlashList, FlashListProps } from '@shopify/flash-list'
import { useEffect, useState } from 'react'

let loaded: { List: typeof FlashList } | null = null

/** A page starts without the list's code: the first list that is drawn fetches it. */
export function VirtualList<Item>(props: FlashListProps<Item>) {
  const [code, setCode] = useState<typeof loaded | { failure: unknown }>(loaded)
  useEffect(() => {
    if (code) return
    loadList().then(setCode, (failure) => setCode({ failure }))
  }, [code])
  if (!code) return null
  if ('failure' in code) throw code.failure
  return <code.List {...props} />
}

async function loadList() {
  loaded = { List: (await import('@shopify/flash-list')).FlashList }
  return loaded
}
