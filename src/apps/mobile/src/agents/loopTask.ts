import { useTyped } from '../session/typed'

/** The task of a new loop. It stays until it has been typed into the terminal that it was opened for. */
export const useLoopTask = () => useTyped('new loop', '')
