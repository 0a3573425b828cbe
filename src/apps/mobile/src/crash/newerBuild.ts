import { http } from '../platform/http'
import { withDeadline } from '../service/deadline'

/** Whether the service has a newer web build than the one that runs here, whose remaining parts are then gone. */
const hasNewerBuild = (address: string): Promise<boolean> =>
  withDeadline(async (signal) => {
    // A copy that the browser keeps may be older than the running page. A reload checks it too, and so gets what is read
    // here: otherwise the page could load itself for ever.
    const answer = await http(address, { credentials: 'omit', cache: 'no-cache', signal })
    const files = (await answer.text()).match(/\/_expo\/[^"]+/g) ?? []
    const running = document.documentElement.outerHTML
    return files.some((file) => !running.includes(file))
  }).catch(() => false)

/** Loads the page anew at this address if there is a newer build, and tells whether it does. */
export async function loadNewerBuild(address: string): Promise<boolean> {
  const isNewer = await hasNewerBuild(address)
  if (isNewer) {
    // A failed screen may have taken its navigator along, and the end of the address with it.
    history.replaceState(history.state, '', address)
    location.reload()
  }
  return isNewer
}
