/**
 * All of the data layer under one import, for other front ends. The app itself imports the single modules: this
 * one loads them all.
 */

export { loadMachineThreads, qkThreads, useMachineThreads } from '../agents/machineThreads'
export { useAnswerAsk, useAsks } from '../approvals/askQueries'
export { AskAnswerGone, AskPersonOnly, askFailureKey, sendAskAnswer } from '../approvals/asks'
export { nodePresence, presenceKey } from '../machines/machineState'
export { NodeRelayError } from '../session/failure'
export { createAppAdapter } from './appAdapter'
export { getDataPort, setDataPort } from './currentPort'
export { DataPortProvider } from './DataPortProvider'
export { createFixtureAdapter } from './demoAdapter'
export {
  DEMO_COST,
  DEMO_GRAPH,
  DEMO_NODE_HEALTH,
  DEMO_NODE_LANES,
  DEMO_NODES,
  DEMO_REVIEWS,
  DEMO_RUNS,
} from './demoData'
export { DEMO_VERDICT_DETAIL } from './demoVerdict'
export {
  EFFECTS_LANE,
  sendGateAnswer,
  useAnswerApproval,
  useAnswerGate,
  useApprovals,
  useFleetApprovals,
  useRenewGate,
} from './gates'
export { getSelectedNodeId, useNodeStore, useSelectedNode } from './nodeStore'
export {
  useApprove,
  useApproveNode,
  useBlocks,
  useDropNodeTask,
  useEnqueue,
  useForgetNode,
  useGraph,
  useNodeHealth,
  useNodeLanes,
  useNodePlace,
  useNodePresence,
  useNodes,
  useNodeTasks,
  usePairNode,
  useQueueNodeTask,
  useReject,
  useReviews,
  useRevokeNode,
  useRun,
  useRuns,
  useWakeNode,
} from './portQueries'
export { isApprovedNode } from './preferredNode'
export { queryClient } from './queryClient'
export { qk, qkPult } from './queryKeys'
export { relayBase } from './relay'
export { useFleetRun, useFleetRuns, validateFlow } from './runQueries'
export { termSocketUrl } from './terminalAddress'
export { useAutoSelectNode } from './useAutoSelectNode'
export { useRepoMap } from './useRepoMap'
export {
  useAgentSessions,
  useCloseShell,
  useFileContent,
  useLiveShells,
  useProject,
  useWorkspaces,
} from './workspaceQueries'
