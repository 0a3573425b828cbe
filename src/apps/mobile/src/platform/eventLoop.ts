import { isAppActive, onAppActivity } from './activity'

/**
 * Lets the event loop run once: touches are answered and a frame is drawn. Off the screen Android runs no timer,
 * not even one of no delay, so there an idle callback takes its place: work that waited for the person's return
 * would be lost when the system ends the app.
 */
export const yieldToEventLoop = () =>
  new Promise<void>((resolve) => {
    const goOn = () => {
      clearTimeout(timer)
      stopFollowing()
      resolve()
    }
    const timer = setTimeout(goOn, 0)
    const stopFollowing = onAppActivity((active) => active || requestIdleCallback(goOn))
    if (!isAppActive()) requestIdleCallback(goOn)
  })
