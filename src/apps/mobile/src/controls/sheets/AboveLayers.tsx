import { Fragment, type ReactNode, useId, useLayoutEffect } from 'react'
import { create } from 'zustand'

interface Above {
  /** The layers that are open, lowest first. */
  layers: string[]
  guests: Record<string, ReactNode>
}

const useAbove = create<Above>()(() => ({ layers: [], guests: {} }))

/**
 * Keeps a root overlay in sight and in reach while a sheet is open, by drawing it in the topmost layer. Its
 * children are mounted anew when they move, so their state belongs to the component that draws this.
 */
export function AboveLayers({ children }: { children: ReactNode }) {
  const id = useId()
  const isCovered = useAbove(({ layers }) => layers.length > 0)
  useLayoutEffect(() => {
    if (!isCovered) return
    useAbove.setState(({ guests }) => ({ guests: { ...guests, [id]: children } }))
    return () =>
      useAbove.setState(({ guests }) => ({
        guests: Object.fromEntries(Object.entries(guests).filter(([key]) => key !== id)),
      }))
  }, [id, isCovered, children])
  return isCovered ? null : children
}

/** The last child of each layer. */
export function LayerGuests() {
  const id = useId()
  const guests = useAbove((above) => (above.layers.at(-1) === id ? above.guests : null))
  useLayoutEffect(() => {
    useAbove.setState(({ layers }) => ({ layers: [...layers, id] }))
    return () => useAbove.setState(({ layers }) => ({ layers: layers.filter((one) => one !== id) }))
  }, [id])
  return Object.entries(guests ?? {}).map(([key, guest]) => <Fragment key={key}>{guest}</Fragment>)
}
