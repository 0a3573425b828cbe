import { useEffect, useState } from 'react'

/** What was loaded, by the function that loads it. */
const loaded = new WeakMap<object, unknown>()

/**
 * Code that is loaded at its first use, and null until then. Unlike with `lazy`, it is drawn as soon as it is there:
 * React keeps the fallback of a `Suspense` up for 300 ms, however quick the load is.
 */
export function useLateCode<Code extends object>(load: () => Promise<Code>): Code | null {
  const [code, setCode] = useState(() => loaded.get(load) as Code | undefined)
  const [failed, setFailed] = useState<{ failure: unknown } | null>(null)
  useEffect(() => {
    if (code) return
    load().then(
      (arrived) => {
        loaded.set(load, arrived)
        setCode(arrived)
      },
      (failure) => setFailed({ failure }),
    )
  }, [code, load])
  if (failed) throw failed.failure
  return code ?? null
}
