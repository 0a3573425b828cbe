// The core layer under one import, for the other front ends. The phone app imports single modules, never this one.
// Names are listed one by one, because the modules also export helpers for each other. What protocol.ts,
// formats.ts and the mascot package offer, and the block graph's model, is not repeated here.
// biome-ignore-all assist/source/organizeImports: the modules load in the order in which they stand

export {
  GRAPH_FILE,
  VIEW_FILE,
  emptyGraph,
  serializeGraph,
  serializeView,
  parseGraphFiles,
} from './graph/graphFiles'
export {
  FORGE_DOOR_CLOSED,
  SAVE_CONFLICT,
  isForgeDoorClosed,
  createRemoteRepo,
  isSaveConflict,
  remoteSource,
} from './repos/remoteSource'
export {
  apiConfig,
  COMPUTE_PREFERENCE_KEY,
  HEALTH_TIMEOUT_MS,
  runnerConfig,
  detectRunner,
  RUNNER_URL_KEY,
  RUNNER_TOKEN_KEY,
} from './machines/runner'
export { normaliseUpstream, sameUpstream } from './repos/upstream'
export { listDiskItems, uploadDiskItem, trashDiskItem, restoreDiskItem, diskItemUrl } from './disk/disk'
export {
  AuthUnconfigured,
  AuthOffline,
  authClient,
  signInCodeProblem,
  signInCodeSentence,
  signInCodeMessage,
} from './signIn'
export {
  CheckoutBlockedError,
  GitLockBusyError,
  RunnerDoorMissingError,
  MachineSetupError,
  GitHubDoorError,
  PullRequestError,
  RUNNER_TOO_OLD,
  machineSetupCode,
  blockedFrom,
} from './machines/runnerErrors'
export { toWsBase } from './streams/socketAddress'
export { previewBlob } from './machines/workspace/previewBlob'
export { workspaceSource } from './machines/workspace/workspaceSource'
export { RunnerError, fleetSource, streamRun } from './agents/runs'
export { sandboxGap, sandboxNoticeText } from './machines/sandboxGap'
export {
  listFlows,
  listAgents,
  callAgent,
  readFlow,
  writeFlow,
  startFlowRun,
  listFlowRuns,
  readFlowRun,
  approveFlowRun,
  answerFlowStep,
  cancelFlowRun,
  flowStreamUrl,
  streamFlowRun,
} from './agents/flows'
export { importMapSource } from './canvas/importMap'
export { mediaSeconds, mediaStamp, mediaSource } from './knowledge/media'
export { citationOf, askSource } from './knowledge/memory'
export {
  BOKO_LANGUAGES,
  BOKO_LANGUAGE_CODES,
  BOKO_LANGUAGE_KEY,
  findLanguage,
  searchLanguages,
  languageOf,
  languageFromTags,
  systemTags,
  systemLanguage,
  pickedFromCfg,
  resolveBokoLanguage,
  languageEnglishName,
  decideLanguage,
} from './languages'
export {
  GRID,
  SNAP,
  GUTTER,
  BLOCK_SIZE,
  GRAB,
  CANVAS_CARD_SIZE,
  PORT_CARD_SIZE,
  snapTo,
  MIN_CARD,
  grabOrigin,
  cardSize,
  cardSizeOf,
  resizeCard,
  intersects,
  occupiedRects,
  findFreeSpot,
} from './canvas/geometry'
export { importMapToCanvas, mapNodeById } from './canvas/mapLayout'
export { featureSource } from './features/featureSource'
export { projectMapSource } from './features/inventory'
export { blockShelfSource } from './graph/blockShelf'
export { featureTreeToCanvas } from './features/featureCanvas'
export { regroupByDomain } from './features/domains'
export { LENSES, DEFAULT_LENS, lensById, applyGroupEdits, lensGroups } from './canvas/lenses'
export { BROWSER_DEVICE_PRESETS, browserPoolSource } from './machines/resources/browserPool'
export { containersSource } from './machines/resources/containers'
export {
  LocalAiError,
  LOCAL_AI_SUGGESTED_MODELS,
  mergeTask,
  describeToolCall,
  progressFraction,
  localAiSource,
} from './machines/resources/localAi'
export { worldsSource } from './machines/resources/worlds'
export { journalSource } from './journal/journalSource'
export { streamBlocks } from './agents/streamBlocks'
export { followJournal } from './journal/follow'
export { followable, watchJournalOf, settled } from './journal/watch'
export {
  NotesOffline,
  NotesRefused,
  NotesStale,
  setNotesZone,
  getNotesZone,
  listNotes,
  recentNotes,
  pageNotes,
  putNote,
  deleteNote,
} from './capture/notes'
export {
  RecentTabsOffline,
  RecentTabsRefused,
  listRecentTabs,
  syncRecentTabs,
  forgetRecentTab,
} from './disk/recentTabs'
export {
  SurfacesOffline,
  SurfacesRefused,
  listSurfaces,
  findSurface,
  installSurface,
  createSurface,
  removeSurface,
} from './surfaces/client'
export {
  CanvasOffline,
  CanvasRefused,
  CanvasStale,
  setCanvasLinkToken,
  canvasLinkTokenOf,
  canvasApiPath,
  listCanvases,
  getCanvas,
  putCanvas,
  deleteCanvas,
} from './canvas/storedCanvases'
export { DEFAULT_BATCH, inBatches } from './machines/fleet/fanOut'
export { CARD_KINDS, TODO_AREAS, TODO_WHENS, TODO_BOARD, isTodoKind, isCardKey } from './board/cards'
export { BoardOffline, BoardRefused, boardRetryable } from './board/failures'
export {
  putBoard,
  putBoardLock,
  putColumn,
  putCard,
  putEpic,
  putSprint,
  archiveBoard,
  archiveColumn,
  archiveCard,
  archiveEpic,
  archiveSprint,
  fetchBoardTree,
  fetchCards,
  fetchTodos,
  findCard,
  fetchRollup,
} from './board/client'
export {
  ArtifactDocOffline,
  ArtifactDocRefused,
  fetchArtifactDoc,
  fetchArtifactDocs,
} from './showing/artifactDocs'
export {
  notificationLabel,
  notificationLevel,
  mapHubPull,
  mapIssue,
  mapHubRun,
  mapHubJob,
  mapHubCheck,
} from './repos/githubRecords'
export { githubSource } from './repos/githubSource'
export {
  CLOUD_GITHUB_SCOPES,
  CloudGithubError,
  startCloudGithubConnect,
  startGithubScopeLink,
  listCloudGithubAccounts,
  listCloudGithubRepos,
  disconnectCloudGithub,
  cloudGithubCloneToken,
  importCloudGithubRepo,
  refreshCloudRepo,
} from './repos/cloudGithub'
export { TrackerError, trackerSource } from './repos/trackerSource'
export { roomState, roomFeed, roomProposals, decideProposal, releaseClaim } from './contexts/rooms'
export {
  TERM_TAKE_FRAME,
  TERM_MIN_COLS,
  TERM_MIN_ROWS,
  parseTermHello,
  parseTermWheel,
  parseTermRefused,
  parseTermClosed,
  parseTermGone,
  termSizeIsReal,
  termResizeFrame,
  encodeTermInput,
} from './terminals/frames'
export { wsTermPath, plainTermPath, termWsUrl, screenWsUrl } from './terminals/address'
export { termInputIsReport, cleanPreview } from './terminals/preview'
export {
  stopRunnerProcess,
  fetchRunnerComputes,
  fetchRunnerStats,
  openHomeWorkspace,
  listShells,
} from './terminals/processes'
export {
  fetchEndedShells,
  listTermRecords,
  fetchTermRecordMeta,
  fetchTermRecord,
  fetchTermImage,
  fetchCrvRecords,
} from './terminals/records'
export { listLiveShells, closeLiveShell } from './terminals/liveShells'
export { readClaudeMode, installClaudeMode, removeClaudeMode } from './machines/claudeMode'
export { readMachineProfile, writeMachineProfile, readClaudeAuth } from './machines/profile'
export { setupURL, readMachineSetup, writeMachineSetup, machineSetupText } from './machines/setup'
export { tvURL, listTvs, pairTv, actOnTv, tvCanShow, tvText } from './machines/tv'
export {
  PERSONAL,
  WORK,
  CLIENT_PREFIX,
  validZone,
  zoneStrength,
  folderZone,
  zoneFor,
  strictestZone,
  zoneLabel,
  readMachineZones,
  writeMachineZone,
  writeMachineZoneMode,
} from './machines/policy/zones'
export {
  workspaceEnv,
  confirmWorkspaceEnv,
  machineEnv,
  gapLabel,
  envNote,
} from './machines/policy/environment'
export {
  LADDER_STEPS,
  stepLabel,
  readModelLadder,
  writeModelLadder,
  moveStep,
} from './machines/policy/modelLadder'
export {
  listMachineSessions,
  sessionAction,
  contextShare,
  readThread,
  threadPageOf,
  contextOf,
  sendThreadTurn,
  startThread,
  listAllMachineSessions,
  adoptSession,
  branchChat,
} from './agents/threads'
export { threadStreamUrl, watchThread } from './agents/threadWatch'
export { lineDiff, unifiedOf } from './agents/edits/hunks'
export { parseApplyPatch } from './agents/edits/applyPatch'
export { relPath, projectNameOf } from './agents/tasks/shortTexts'
export { toolLine, editsOfTool, resultFailed } from './agents/tasks/toolCalls'
export { taskStatus, buildTaskThread, filesOf } from './agents/tasks/taskThread'
export { taskRowOf, groupTasks } from './agents/tasks/taskGroups'
export { shortTokens, contextMeter, switchQuestion } from './agents/contextMeter'
export {
  baseChoices,
  followUpInstruction,
  askOfInstruction,
  isTaskRun,
  runTaskStatus,
  runChains,
} from './agents/runChains'
export { runLinesToItems, readableAnswer, runChainItems } from './agents/runLog'
export { parseUnifiedDiff, diffTotals } from './agents/edits/unifiedDiff'
export { THREAD_STREAM_RETRY_MS, openThreadFeed } from './agents/threadFeed'
export {
  THREAD_MODELS_CAP,
  parseThreadModels,
  serializeThreadModels,
  threadModelOf,
  rememberThreadModel,
} from './agents/threadModels'
export {
  withoutModels,
  validBokoChatId,
  listBokoChats,
  getBokoChat,
  putBokoChat,
  deleteBokoChat,
} from './chat/runnerChats'
export {
  AssistantUnavailable,
  TurnGone,
  viaOf,
  streamAssistant,
  resumeAssistantTurn,
  stopAssistantTurn,
} from './chat/assistantTurns'
export {
  DEFAULT_COMPANION_URL,
  companionCapacity,
  setCompanionReserve,
  companionBacklog,
  companionBacklogAdd,
  companionBacklogPause,
  companionEconomy,
  companionEconomyConfig,
  companionRouteDecision,
  companionUsage,
  consumeCompanionPairing,
  isLoopbackRunner,
  companionStatus,
  startCodexLogin,
  logoutCodex,
  startProviderLogin,
  logoutProvider,
  unreachableRunnerWords,
  companionRequest,
  stayAwakeStatus,
  setStayAwake,
  isManagedRunner,
  companionPlanning,
  companionSetQuotaCondition,
} from './machines/companion'
export {
  NO_DISCOVERY,
  readDiscover,
  listDiscovered,
  answerDiscoverConsent,
  lendDiscoveredKey,
  announcedKeys,
} from './machines/programs/discovery'
export {
  PUSH_BOUGHT_CONFIRM,
  chooseBoughtOnMachine,
  releaseBoughtOnMachine,
  readAccounts,
  listAccounts,
  addAccount,
  retryAccountLogin,
  removeAccount,
  activateAccount,
  setAccountEgress,
  consumeCodexReset,
} from './providers/computerAccounts'
export { readCursorStatus, cursorStatus, openInCursor } from './machines/programs/cursor'
export { CompanionSync } from './companion/companionSync'
export { TALK_PING, TALK_PONG } from './talk/frames'
export { TalkClient, talkConnectUrl } from './talk/talkClient'
export {
  machineManage,
  machineClean,
  machineLimits,
  machineStopProcess,
  manageSize,
  manageFreesLine,
} from './machines/upkeep/manage'
export { MAX_COLUMNS, machineLoadHistory, loadColumns } from './machines/upkeep/loadHistory'
export {
  SELECTED_NODE_KEY,
  NODE_ROLES,
  nodeRoles,
  nodeExpect,
  nodeState,
  nodeStatus,
  selectedNodeId,
  selectNode,
  nodeProxyURL,
} from './machines/nodes'
export {
  listNodes,
  createNodePair,
  removeNode,
  approveNode,
  revokeNode,
  restartNodeRunner,
  setNodeExpect,
  wakeNode,
  nodePresence,
  nodeHubSettings,
  setNodeHubSettings,
  queueNodeTask,
  listNodeTasks,
  cancelNodeTask,
  nodePower,
  sleepNode,
} from './machines/nodeHub'
export { FLEET_FANOUT, memoryTight, busyRatio, readFleetLoad } from './machines/fleet/load'
export {
  TERMS_FANOUT,
  TERM_STATES,
  sumOf,
  listTermsAt,
  listTerms,
  readTermTail,
  stateRank,
  sortTerms,
  readFleetTerms,
  waitingLabel,
} from './machines/fleet/terms'
export {
  WORK_FANOUT,
  machineTotals,
  readFleetWork,
  machineWorkLine,
  fleetAgentRows,
} from './machines/fleet/work'
export {
  dispatchPath,
  workNote,
  workBody,
  runOnMachine,
  retryWorkOn,
  machineChoices,
  taskLine,
  canRetry,
} from './machines/fleet/leftWork'
export { SELF_NODE_KEY, askSelfNode, selfNodeId, rememberSelfNode } from './machines/upkeep/selfNode'
export {
  ScreenRefused,
  GrantsAskRefused,
  LiveScreenRefused,
  askScreenFrame,
  askMachineGrants,
  listLiveScreens,
  saveLiveScreen,
  forgetLiveScreen,
} from './machines/upkeep/screen'
export {
  SessionsUnavailable,
  describeUserAgent,
  listSessions,
  revokeSession,
  signOutEverywhere,
  listDeviceTokens,
  revokeDeviceToken,
} from './sessions'
export { tokenPlatform, signedInPlaces, everywhereWords } from './account/signedInPlaces'
export { aiKeyFromLabel, personAiAccounts, accountReach, planAccountRoute } from './account/aiAccounts'
export {
  AI_PROVIDER_CONNECTIONS,
  createAiProviderConnections,
  getAiProviderConnection,
  inspectAiConnection,
} from './providers/connections'
export { LanesUnavailable, LANES_TIMEOUT_MS, fetchLaneTable } from './graph/laneTable'
export {
  EmbedUnavailable,
  EMBED_MODEL,
  DOC_PREFIX,
  QUERY_PREFIX,
  EMBED_TIMEOUT_MS,
  embedTexts,
} from './knowledge/embed'
export {
  RecallUnavailable,
  RECALL_TIMEOUT_MS,
  RECALL_LIMIT,
  RECALL_GRAPH_TIMEOUT_MS,
  recall,
  recallStatus,
  recallReindex,
  recallGraph,
} from './knowledge/recall'
export { vaultClient } from './account/vault'
export { walletClient, formatCents } from './account/wallet'
export { usageClient } from './account/usage'
// All of the bridge: a front end also installs its transport through it.
export * from './bridge'
export { qaProjectSource } from './qa/qaProject'
export { QA_PROOFS_DIR, qaProofFile, listQaProofs, qaProofBlobUrl, qaProveCommand } from './qa/proofs'
export { scriptRunSource } from './devDoors/scriptRuns'
export { suggestionKey, packageRunner, discoverScripts } from './devDoors/discoverScripts'
export { parseDebugEvents, debugSource } from './devDoors/debug'
export { LspClient } from './lsp/LspClient'
export { languageId } from './lsp/languageId'
export {
  ContextsUnavailable,
  ctxTree,
  createContext,
  createGroup,
  createTopic,
  createSession,
  topicMessages,
  say,
  ctxBuddy,
  ensureTopic,
} from './contexts/contexts'
export { fetchAchievements, claimAchievement, earlyLeft } from './account/achievements'
export {
  loadProfile,
  saveProfile,
  drawAvatar,
  newerMute,
  loadBokoVoice,
  saveBokoVoice,
} from './account/profile'
export { HANDLE_RULE, HANDLE_HINT, cleanHandle, handleFits, profileRefusalLine } from './account/handles'
export {
  PUBLIC_SITE,
  publicPageUrl,
  loadPublicPage,
  savePublicPage,
  setPublicPageLive,
  publicHandleFree,
} from './account/publicPage'
export { connectionBase } from './quota/snapshot'
export { QUOTA_SKEW_MS, QUOTA_FRESH_MS, quotaFresh, quotaConditionScenario } from './quota/pools'
export {
  quotaWindow,
  quotaPoolName,
  quotaLeft,
  quotaReset,
  quotaLastLeft,
  quotaAge,
  quotaPace,
} from './quota/words'
export {
  quotaInfoLabel,
  quotaProviderState,
  quotaProviderName,
  quotaGetMoreUrl,
  quotaResetsAvailable,
  quotaAccountLabel,
  quotaPlanWord,
} from './quota/providers'
export { quotaLastSeen, quotaByProvider, quotaNeedCount, quotaBarWords } from './quota/summaries'
export { quotaGroups, selectQuotaGroup } from './quota/groups'
export { quotaNeed, quotaReasonText, quotaGroupState, quotaWhy } from './quota/state'
export {
  pageSavedLinks,
  saveLink,
  updateSavedLink,
  retrySavedLink,
  removeSavedLink,
  openSavedLink,
  savedLinksRequest,
} from './capture/savedLinks'
export {
  HOSTING_UNAVAILABLE_TEXT,
  HostingUnavailableError,
  listHosted,
  __resetHostingAvailable,
  hostService,
  unhostService,
  hostedRequest,
  hostingAvailable,
} from './machines/hosting'
export {
  noteSubject,
  linkSubject,
  listInterpretations,
  putInterpretation,
  removeInterpretation,
  searchLibrary,
} from './knowledge/interpretations'
export { captureLinks } from './capture/links'
export { CaptureQueue } from './capture/queue'
export { islandFace, islandState, sameIsland } from './machines/island'
export { LOOP_REPLY, isGatewayApprovalRow, approvesGatewayAction, answerOf } from './approvals/loopAnswer'
export {
  CODE_RULES_HREF,
  LOOP_STALE_MS,
  LOOP_GATEWAY_HOST,
  GATE_EXPIRED_DETAIL,
  loopOf,
} from './approvals/loop'
export { LOOP_ANSWERS_MAX, askThread, foldAsks } from './approvals/loopAsks'
export { EFFECTS_LANE } from './approvals/gates'
export {
  drivesFrom,
  seedsForNight,
  SEED_THRESHOLD,
  nightOff,
  fetchNightStatus,
  fetchNightShifts,
  postNightSeed,
  postNightSeeds,
  postNightPause,
  postNightSleep,
  postNightTouch,
} from './machines/programs/night'
export { mapKit, kitSource } from './machines/kit/kitSource'
export {
  SKILL_NOTE_NO_HEADER,
  SKILL_NOTE_UNCLOSED,
  SKILL_NOTE_NO_NAME,
  SKILL_NOTE_NO_DESCRIPTION,
  parseSkillHeader,
  mapSkill,
  mapSkills,
} from './machines/kit/skills'
export {
  SAVER_PROMPT_CACHE,
  SAVER_REPO_MAP,
  SAVER_COMPACT,
  SAVER_LOCAL_LANE,
  SAVER_MCP_DOORS,
  SAVER_MODEL_POLICY,
  SAVER_CONTEXT_ENGINE,
  SAVER_THOUGHT_SHELF,
  mapSavers,
  cachePercent,
  companionSavers,
} from './providers/savers'
export { tokenTotal, mapTokens, humanTokens, humanUsd, companionTokens } from './providers/tokens'
export {
  PULSE_OFF_REASON,
  pulseOff,
  fetchPulseStatus,
  postPulseTick,
  postPulseLook,
  postPulseEnabled,
  postPulseVerdict,
  deletePulseMute,
} from './machines/programs/pulse'
export {
  RUNS_OFF_REASON,
  runsOff,
  runFromWire,
  fetchRuns,
  approveRun,
  cancelRun,
} from './machines/programs/longRuns'
export {
  UNPUSHED_OFF_REASON,
  UNPUSHED_PUSH_TIMEOUT_MS,
  UNPUSHED_READ_TIMEOUT_MS,
  fetchUnpushed,
  fetchWorkspaceUnpushed,
  postUnpushedPush,
} from './machines/unpushed/client'
export {
  PROTECTED_BRANCHES,
  ageWords,
  projectFolder,
  reasonWords,
  unpushedLine,
  unpushedChipWords,
  unpushedSavedWords,
} from './machines/unpushed/words'
export {
  unpushedOff,
  atRisk,
  hasNoRemote,
  worstCopy,
  needsAttention,
  stripCopy,
} from './machines/unpushed/copies'
export {
  CLONES_OFF_REASON,
  CLONE_PARENT_BOKO,
  clonesOff,
  fetchClones,
  postClone,
  deleteClone,
  postCloneEnabled,
  postCloneTick,
  postCloneVerdict,
} from './machines/programs/clones'
export {
  CARD_CONTEXT_PER_TURN,
  CARD_OUTPUT_PER_TURN,
  CARD_TURNS_MIN,
  CARD_TURNS_MAX,
  roughTokens,
  scenarioKey,
  companionEstimate,
  cardScenario,
  tokensShort,
  settledTokens,
} from './board/estimate'
export {
  GATE_ONCE,
  GATE_REMEMBERED,
  GATE_SESSION,
  GATE_ALWAYS,
  GATE_OPTIONS,
  gateRequest,
  gateGrants,
  rememberedGate,
} from './approvals/gateGrants'
export { AiPackClientError, aiPacksClient, aiPackAgentClient, aiPackSourcesClient } from './providers/aiPacks'
export {
  HUMAN_LOOP_TTL_MS,
  withoutHiding,
  spelledOut,
  isHumanLoopAsk,
  humanLoopState,
  humanLoopDigest,
  humanLoopApproval,
  humanLoopClient,
} from './approvals/humanLoop'
