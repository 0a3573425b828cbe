import { create } from 'zustand'

interface NodeStore {
  /** The machine that most screens act on. */
  selectedNodeId: string | null
  select(id: string | null): void
}

let isDrawing = false

export const useNodeStore = create<NodeStore>()((set, _get, store) => {
  const { subscribe } = store
  store.subscribe = (listener) =>
    subscribe((...change) => {
      if (isDrawing) queueMicrotask(() => listener(...change))
      else listener(...change)
    })
  return {
    selectedNodeId: null,
    select: (id) => set({ selectedNodeId: id }),
  }
})

/**
 * Runs a change that is made while React draws: whoever follows the selection hears of it right afterwards,
 * because no component may be updated in the middle of drawing another one.
 */
export function changeWhileDrawing(change: () => void): void {
  isDrawing = true
  try {
    change()
  } finally {
    isDrawing = false
  }
}

export const useSelectedNode = (): NodeStore => useNodeStore()

export const getSelectedNodeId = (): string | null => useNodeStore.getState().selectedNodeId
