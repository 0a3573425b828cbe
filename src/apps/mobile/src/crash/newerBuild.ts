import { http } from '../platform/http'
import { withDeadline } from '../service/deadline'

/** Whether the service has a newer web build than the one that runs here, whose remaining parts are then gone. */
export const hasNewerBuild = (): Promise<boolean> =>
  withDeadline(async (signal) => {
    // Asked for as a reload would ask, which then brings this very answer: the page cannot load itself anew for ever.
    const answer = await http(location.href, { credentials: 'omit', cache: 'no-cache', signal })
    const files = (await answer.text()).match(/\/_expo\/[^"]+/g) ?? []
    const running = document.documentElement.outerHTML
    return files.some((file) => !running.includes(file))
  }).catch(() => false)
