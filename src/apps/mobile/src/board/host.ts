import type { SessionContext } from '../service/sessionContext'

/** Where the board's hooks find the service, and as whom they ask it. */
export interface BoardMobileHost {
  baseUrl: string
  session(): SessionContext
}

let installed: BoardMobileHost | null = null

export function setBoardMobileHost(host: BoardMobileHost): void {
  installed = host
}

export function boardMobileHost(): BoardMobileHost {
  if (installed) return installed
  throw new Error(
    'board: no BoardMobileHost. The mobile app must call setBoardMobileHost() (src/apps/mobile/src/board/boardHost).',
  )
}
