import { useState } from 'react'

/** What the person opened and closed, by key. A list keeps it, since its rows come and go as it scrolls. */
export type Folds = ReadonlyMap<string, boolean>
export type SetFold = (key: string, open: boolean) => void

export function useFolds(): [Folds, SetFold] {
  const [folds, setFolds] = useState<Folds>(new Map())
  return [folds, (key, open) => setFolds((old) => new Map(old).set(key, open))]
}
