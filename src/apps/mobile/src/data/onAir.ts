import { useNodes } from './portQueries'

/** The interval of a poll that rests while there is nobody to ask. */
export const pollWhileOnAir = (isOnAir: boolean, intervalMs: number): number | false => isOnAir && intervalMs

/** Whether a machine can be asked; one that is not listed, or not yet, counts as there. */
export function useOnAir(id: string | null | undefined): boolean {
  const { data: nodes } = useNodes()
  if (!id) return false
  return nodes?.find((node) => node.id === id)?.online ?? true
}
