import { failureText } from '../failureText'
import { encoded } from '../http'
import { type Answer, peer } from '../peer'
import { asSent, field, rows } from '../read'
import { Refusal } from '../refusal'
import { type ServiceOptions, serviceOf } from '../serviceOptions'

// The service keeps the open tabs of each project, each named by the path of its file.

/** The cookie alone signs these requests in. */
type Options = Omit<ServiceOptions, 'token'>

export class RecentTabsOffline extends Error {
  override name = 'RecentTabsOffline'
  constructor(readonly detail: string) {
    super(`recent tabs storage is unreachable: ${detail}`)
  }
}

export class RecentTabsRefused extends Refusal {
  override name = 'RecentTabsRefused'
  readonly detail: string
  constructor(answer: Answer) {
    super(answer.said || `recent tabs request refused with ${answer.status}`, answer)
    this.detail = answer.said
  }
}

const service = (options?: Options) =>
  peer({
    ...serviceOf({ ...options, token: '' }),
    unreachable: (cause) => new RecentTabsOffline(failureText(cause)),
    refused: (answer) => new RecentTabsRefused(answer),
  })

const read = field('tabs', rows(asSent))
const tabsOf = (project: string) => encoded`/api/recent-tabs?project=${project}`

export const listRecentTabs = (project: string, options?: Options) =>
  service(options).json('GET', tabsOf(project), { read })

/** Hands these tabs in and gives the list that the service has afterwards. */
export const syncRecentTabs = (project: string, tabs: readonly unknown[], options?: Options) =>
  service(options).json('POST', '/api/recent-tabs', { body: { project, tabs }, read })

/** Without a path, the request names only the project. */
export const forgetRecentTab = (project: string, path?: string, options?: Options) =>
  service(options).tell('DELETE', tabsOf(project) + (path ? encoded`&path=${path}` : ''))
