import { create } from 'zustand'
import { onOwnerChange } from '../session/ownerScope'

interface NodeStore {
  /** The machine that most screens act on. */
  selectedNodeId: string | null
  select(id: string | null): void
}

export const useNodeStore = create<NodeStore>()((set) => ({
  selectedNodeId: null,
  // Selecting the same id notifies nobody: `DataPortProvider` clears the selection during render, when no other
  // component may be updated, and finds it cleared already by the change of owner.
  select: (id) => set((state) => (state.selectedNodeId === id ? state : { selectedNodeId: id })),
}))

onOwnerChange(() => useNodeStore.getState().select(null))

export const useSelectedNode = (): NodeStore => useNodeStore()

export const getSelectedNodeId = (): string | null => useNodeStore.getState().selectedNodeId
