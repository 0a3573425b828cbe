/*
 * Gives way to the page's event loop by a zero pause.
 */
import { pause } from './pause'

export const yieldToEventLoop = () => pause(0)
