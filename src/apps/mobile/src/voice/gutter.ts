import { useLayout } from '../controls/frame/windowLayout'

const COLUMN_WIDTH = 600

/** The side padding that keeps the content of a screen over the whole window to a column that reads well. */
export const useGutter = (): number => Math.max(16, (useLayout().width - COLUMN_WIDTH) / 2)
