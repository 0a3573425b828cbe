/** The approvals under one import, for other front ends. The app itself imports the single modules. */

export { useApprovalMemory } from '../approvals/approvalMemory'
export { AskCard } from '../approvals/cards/AskCard'
export { GateCard } from '../approvals/cards/GateCard'
export {
  commentOnly,
  gatewayVerbKey,
  machineLabel,
  readGatewayAction,
  stepTarget,
  withWords,
  wordsAnswer,
} from '../approvals/gatewayAction'
export { order } from '../approvals/order'
export { useApprovalsSync } from '../approvals/useApprovalsSync'
export { useBlade } from '../approvals/useBlade'
export { useVerdicts } from '../approvals/useVerdicts'
