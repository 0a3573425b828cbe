/** The board's hooks and move rules, with the app installed as their host. */

import '../board/boardHost'

export { classifyBoardError } from '@corvane/core/board/failures'
export {
  activeBoardOf,
  columnsOf,
  ordAtEnd,
  PHONE_DONE_WORDS,
  PHONE_OFFLINE_WORDS,
  PHONE_REFUSED_WORDS,
  refusedMoveWords,
} from '../board/boardRules'
export { boardMobileHost, setBoardMobileHost } from '../board/host'
export { newCardId } from '../board/ids'
export { qkBoard, useBoard } from '../board/useBoard'
