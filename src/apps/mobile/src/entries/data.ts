/**
 * All of the data layer under one import, for other front ends. The app itself imports the single modules: this
 * one loads them all.
 */

export { loadMachineThreads, qkThreads, useMachineThreads } from '../agents/machineThreads'
export { useAnswerAsk, useAsks } from '../approvals/askQueries'
export { AskAnswerGone, AskPersonOnly, askFailureKey, sendAskAnswer } from '../approvals/asks'
export { createAppAdapter } from '../data/appAdapter'
export { getDataPort, setDataPort } from '../data/currentPort'
export { DataPortProvider } from '../data/DataPortProvider'
export { createFixtureAdapter } from '../data/demo/demoAdapter'
export {
  DEMO_COST,
  DEMO_GRAPH,
  DEMO_NODE_HEALTH,
  DEMO_NODE_LANES,
  DEMO_NODES,
  DEMO_REVIEWS,
  DEMO_RUNS,
} from '../data/demo/demoData'
export { DEMO_VERDICT_DETAIL } from '../data/demo/demoVerdict'
export {
  EFFECTS_LANE,
  sendGateAnswer,
  useAnswerApproval,
  useAnswerGate,
  useApprovals,
  useFleetApprovals,
  useRenewGate,
} from '../data/gates'
export { getSelectedNodeId, useNodeStore, useSelectedNode } from '../data/nodeStore'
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
} from '../data/portQueries'
export { isApprovedNode } from '../data/preferredNode'
export { queryClient } from '../data/queryClient'
export { qk, qkPult } from '../data/queryKeys'
export { relayBase } from '../data/relay'
export { useFleetRun, useFleetRuns, validateFlow } from '../data/runQueries'
export { termSocketUrl } from '../data/terminalAddress'
export { useAutoSelectNode } from '../data/useAutoSelectNode'
export { useRepoMap } from '../data/useRepoMap'
export {
  useAgentSessions,
  useCloseShell,
  useFileContent,
  useLiveShells,
  useProject,
  useWorkspaces,
} from '../data/workspaceQueries'
export { nodePresence, presenceKey } from '../machines/machineState'
export { NodeRelayError } from '../service/failure'
