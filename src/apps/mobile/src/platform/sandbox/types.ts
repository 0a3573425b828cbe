import type { Ref } from 'react'

export interface SandboxHandle {
  /** Texts reach the page in the order sent; one that is sent while the page is gone may be lost. */
  postMessage(text: string): void
  /** Ends the page as a crash would. */
  crashForTest(): void
}

export interface SandboxViewProps {
  ref?: Ref<SandboxHandle>
  onPageMessage(data: string): void
  /** The page has died and is being loaded again. */
  onRestart(): void
  /** The page could not be read from the app's files. */
  onFailure(failure: unknown): void
}
