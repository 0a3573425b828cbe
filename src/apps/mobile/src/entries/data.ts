/**
 * All of the data layer under one import, for other front ends. The app itself imports the single modules: this
 * one loads them all.
 */

export { loadMachineThreads, qkThreads, useMachineThreads } from '../agents/machineThreads'
export { startRun, stopRun } from '../agents/runActions'
export { openRunEvents } from '../agents/runEvents'
export { loadMachineTasks, loadRunEvents, loadWork } from '../agents/taskLoaders'
export {
  qkTasks,
  taskMachines,
  useBranches,
  useFleetTasks,
  useMachineRuns,
  useRunChainLines,
  useRunDetail,
  useTreeDiff,
} from '../agents/taskQueries'
export { cancelTurn, fetchThreadPage, openThreadEvents, sendTurn } from '../agents/threadPages'
export { useAnswerAsk, useAsks } from '../approvals/askQueries'
export { AskAnswerGone, AskPersonOnly, askFailureKey, sendAskAnswer } from '../approvals/asks'
export {
  forgetSubscriptionProbe,
  probeSubscription,
  subscriptionLabel,
  subscriptionTalk,
} from '../chat/send/subscriptionProbe'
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
export { createAppAdapter } from '../data/port/appAdapter'
export { getDataPort, setDataPort } from '../data/port/currentPort'
export { DataPortProvider } from '../data/port/DataPortProvider'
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
export { useFleetAgents } from '../machines/fleetAgents'
export { nodePresence, presenceKey } from '../machines/machineState'
export { NodeRelayError } from '../service/failure'
export { useFindSurface, useInstallSurface, useOwnSurfaces, useRemoveSurface } from '../surfaces/queries'
export { loadThreadModel, rememberThreadModelChoice } from '../tasks/session/threadModels'
export { ShareApiError, shareFetch, shareRequests } from '../terminals/shares/shareClient'
export {
  qkShares,
  useCreateShare,
  useRenewShare,
  useRevokeShare,
  useSessionShares,
  useShareAudit,
  useShareDrive,
} from '../terminals/shares/shareQueries'
export {
  DEFAULT_SHARE_TTL_HOURS,
  guestName,
  liveAccess,
  pendingDriveRequests,
  SHARE_TTL_HOURS,
  sharesOfShell,
  timeLeft,
  visibleShares,
} from '../terminals/shares/shares'
