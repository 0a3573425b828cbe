/** The pocket runtime: worker projects, run on the phone or on a paired computer. */

export { computerJob, jobFor, POCKET_HOST } from '@corvane/core/pocket/job'
export { resultLabels } from '@corvane/core/pocket/result'
export { MAX_ATTEMPTS, PocketHost } from '@corvane/core/pocket/sandbox/PocketHost'
export {
  missing,
  POCKET_ORIGIN,
  POCKET_PAGE,
  parseFromPage,
  parseToPage,
} from '@corvane/core/pocket/sandbox/protocol'
export { ComputerGone, computerExecutor } from '../pocket/computer/computerExecutor'
export { DEVICE_KEY } from '../pocket/computer/device'
export { runInOrder } from '../pocket/computer/runInOrder'
export { createGitFetch, GITHUB_TOKEN_KEY } from '../pocket/gitFetch'
export { PocketRuntime, pocketSupported } from '../pocket/PocketRuntime'
export { SAMPLE_ENTRY, SAMPLE_FILES } from '../pocket/sample'
