// The vocabulary of the product's protocols under one import: tools, cards, marks, frames, codes and limits.
// Nothing behind it asks a peer or keeps anything. The phone app imports single modules, never this one.
// biome-ignore-all assist/source/organizeImports: the modules load in the order in which they stand

export {
  CARD_KINDS,
  approvalCard,
  cardId,
  cardMemo,
  cardProblem,
  isAssistantCard,
  terminalsCard,
} from './showing/cards'
export { GENERIC_MAX_SECTIONS, GENERIC_MIN_SECTIONS, genericCardOf } from './showing/genericCard'
export { mcpUiCardOf } from './showing/mcpUiCard'
export {
  ARTIFACT_INLINE_LIMIT,
  ARTIFACT_MEDIA,
  DOCX_MEDIA,
  artifactIsInline,
  artifactMediaForPath,
  artifactMediaIsBinary,
  artifactTitleForPath,
  isArtifactMedia,
  normalizeArtifactMedia,
  validateArtifact,
} from './showing/artifacts'
export {
  CREATE_ARTIFACT,
  CREATE_ARTIFACT_TOOL,
  CREATE_PLUGIN,
  CREATE_PLUGIN_TOOL,
  OFFER_CHOICES,
  OFFER_CHOICES_TOOL,
  SHOW_BLOCKS,
  SHOW_BLOCKS_TOOL,
} from './tools/chatTools'
export {
  PLUGIN_INLINE_LIMIT,
  runCreateArtifact,
  runCreatePlugin,
  runOfferChoices,
  runShowBlocks,
} from './tools/chatRunners'
export {
  CLIENT_TOOLS,
  BOKO_OWN_TOOLS,
  realtimeBokoOwnTools,
  CLOUD_RAIL_ONLY_TOOLS,
  LOCAL_MODEL_TOOLS,
  clientToolDefs,
} from './tools/registry'
export {
  GIT_DIFF,
  GIT_DIFF_TOOL,
  GIT_STATUS,
  GIT_STATUS_TOOL,
  READ_FILE,
  READ_FILE_TOOL,
} from './tools/catalogue/code'
export {
  TERMINAL_TAIL,
  TERMINAL_TAIL_TOOL,
  TERMINAL_RENAME,
  TERMINAL_RENAME_TOOL,
  TERMINALS_LIST,
  TERMINALS_LIST_TOOL,
  TERMINAL_WRITE,
  TERMINAL_WRITE_TOOL,
  TERMINAL_FOCUS,
  TERMINAL_FOCUS_TOOL,
  AGENT_DISPATCH,
  AGENT_DISPATCH_TOOL,
} from './tools/catalogue/terminals'
export {
  CANVAS_EDIT,
  CANVAS_EDIT_TOOL,
  CANVAS_CREATE_VIEW,
  CANVAS_CREATE_VIEW_TOOL,
  CANVAS_APPLY,
  CANVAS_APPLY_TOOL,
} from './tools/catalogue/blockCanvas'
export {
  GOTO,
  GOTO_TOOL,
  SURFACE_OPEN,
  SURFACE_OPEN_TOOL,
  NAV_BACK,
  NAV_BACK_TOOL,
  NAV_FORWARD,
  NAV_FORWARD_TOOL,
} from './tools/catalogue/navigation'
export {
  BOARD_READ,
  BOARD_READ_TOOL,
  ADD_TASK,
  ADD_TASK_TOOL,
  UPDATE_TASK,
  UPDATE_TASK_TOOL,
} from './tools/catalogue/board'
export {
  DAY_READ,
  DAY_READ_TOOL,
  DAY_TODO_ADD,
  DAY_TODO_ADD_TOOL,
  DAY_TODO_DONE,
  DAY_TODO_DONE_TOOL,
  DAY_FOCUS_START,
  DAY_FOCUS_START_TOOL,
  DAY_FOCUS_STOP,
  DAY_FOCUS_STOP_TOOL,
  DAY_JOURNAL_NOTE,
  DAY_JOURNAL_NOTE_TOOL,
} from './tools/catalogue/day'
export {
  APPLY_EDIT,
  APPLY_EDIT_TOOL,
  DOC_WRITE,
  DOC_WRITE_TOOL,
  DOCS_LIST,
  DOCS_LIST_TOOL,
  DOCS_SEARCH,
  DOCS_SEARCH_TOOL,
  DOCS_READ,
  DOCS_READ_TOOL,
} from './tools/catalogue/documents'
export {
  CALENDAR_READ,
  CALENDAR_READ_TOOL,
  SCHEDULE,
  SCHEDULE_TOOL,
  REMIND,
  REMIND_TOOL,
} from './tools/catalogue/calendar'
export {
  LIBRARY_VALIDATE,
  LIBRARY_VALIDATE_TOOL,
  LIBRARY_ACT,
  LIBRARY_ACT_TOOL,
  READ_BOOK,
  READ_BOOK_TOOL,
  READ_DOCUMENT,
  READ_DOCUMENT_TOOL,
  FIND_IN_BOOKS,
  FIND_IN_BOOKS_TOOL,
} from './tools/catalogue/library'
export {
  WORKSPACE_OVERVIEW,
  WORKSPACE_OVERVIEW_TOOL,
  STRIP_READ,
  STRIP_READ_TOOL,
  MARKS_HERE,
  MARKS_HERE_TOOL,
  MARKS_DRAFT,
  MARKS_DRAFT_TOOL,
} from './tools/catalogue/workplace'
export {
  UI_ACT,
  UI_ACT_TOOL,
  UI_DO,
  UI_DO_TOOL,
  UI_ACTIONS,
  UI_ACTIONS_TOOL,
  UI_POINT,
  UI_POINT_TOOL,
} from './tools/catalogue/ui'
export {
  BROWSER_OPEN,
  BROWSER_OPEN_TOOL,
  BROWSER_READ,
  BROWSER_READ_TOOL,
  BROWSER_ACT,
  BROWSER_ACT_TOOL,
  PAGE_READ,
  PAGE_READ_TOOL,
  PAGE_ACT,
  PAGE_ACT_TOOL,
  FLOW_RUN,
  FLOW_RUN_TOOL,
} from './tools/catalogue/browser'
export {
  MEMORY_SEARCH,
  MEMORY_SEARCH_TOOL,
  REMEMBER,
  REMEMBER_TOOL,
  RECALL,
  RECALL_TOOL,
  FORGET,
  FORGET_TOOL,
  SKILL_SAVE,
  SKILL_SAVE_TOOL,
  SKILL_USE,
  SKILL_USE_TOOL,
  SKILL_LIST,
  SKILL_LIST_TOOL,
} from './tools/catalogue/memory'
export {
  SHELL_READ,
  SHELL_READ_TOOL,
  SHELL_APPLY,
  SHELL_APPLY_TOOL,
  SHELL_CREATE,
  SHELL_CREATE_TOOL,
  TOOLSET_READ,
  TOOLSET_READ_TOOL,
  TOOLSET_DRAFT,
  TOOLSET_DRAFT_TOOL,
} from './tools/catalogue/shells'
export {
  SETTINGS_FIND,
  SETTINGS_FIND_TOOL,
  SETTINGS_SET,
  SETTINGS_SET_TOOL,
  THEME_CATALOG,
  THEME_CATALOG_TOOL,
  THEME_CREATE,
  THEME_CREATE_TOOL,
  THEME_PUBLISH,
  THEME_PUBLISH_TOOL,
} from './tools/catalogue/settings'
export {
  TOGETHER_START,
  TOGETHER_START_TOOL,
  TOGETHER_STOP,
  TOGETHER_STOP_TOOL,
  LOOK_AT_WINDOW,
  LOOK_AT_WINDOW_TOOL,
  EXPRESS,
  EXPRESS_TOOL,
} from './tools/catalogue/mascot'
export {
  USE_INTEGRATION,
  USE_INTEGRATION_TOOL,
  APP_OPEN,
  APP_OPEN_TOOL,
  APP_ACT,
  APP_ACT_TOOL,
} from './tools/catalogue/apps'
export {
  CONNECT_BOUGHT_ACCESS,
  CONNECT_BOUGHT_ACCESS_TOOL,
  COMPUTE_PLAN,
  COMPUTE_PLAN_TOOL,
  FEEDBACK_REPORT,
  FEEDBACK_REPORT_TOOL,
} from './tools/catalogue/account'
export {
  MACHINE_STATE,
  MACHINE_STATE_TOOL,
  AGENT_RUN,
  AGENT_RUN_TOOL,
  AGENT_RUNS,
  AGENT_RUNS_TOOL,
} from './tools/catalogue/machines'
export { WHITEBOARD_READ, WHITEBOARD_EDIT } from './tools/catalogue/whiteboard'
export { CANVAS_APP_READ, CANVAS_APP_WRITE, CANVAS_APP_RUN } from './tools/catalogue/canvasApps'
export { EXPERIMENT_CREATE, EXPERIMENT_RUN, EXPERIMENT_OUTPUT } from './tools/catalogue/experiments'
export { createEventParser, encodeEvent } from './streams/eventStream'
export { diffGraph, gapDirectives } from './graph/viewDirectives'
export {
  BRICK_KINDS,
  isKnownBrick,
  normalizeCode,
  parseSurface,
  SURFACE_CODE_LENGTH,
} from './surfaces/surface'
export {
  CALL_NOTICE_MARK,
  callEndedNotice,
  MISSED_CALL_NOTICE,
  parseCallNotice,
  roomCallNotice,
} from './talk/callNotice'
export { DEFAULT_ICE_SERVERS } from './talk/iceServers'
export {
  GUEST_TOKEN_TTL_MS,
  MAX_ATTACHMENT_BYTES,
  MAX_ATTACHMENTS,
  MAX_GROUP_MEMBERS,
  MAX_GUEST_NAME_CHARS,
  MAX_QUOTE_CHARS,
  MAX_ROOM_PARTICIPANTS,
  MAX_SEARCH_CHARS,
  MAX_SEARCH_WORDS,
  MAX_WATCH_SRC,
  ROOM_CODE_ALPHABET,
  ROOM_CODE_LENGTH,
  SEARCH_MARK_CLOSE,
  SEARCH_MARK_OPEN,
  TALK_SEARCH_LIMIT,
  TYPING_MS,
  WATCH_SCHEMES,
  GUEST_NAME_LIMIT,
} from './talk/limits'
export { TALK_PAGE } from './talk/frames'
export {
  addParticipant,
  answerers,
  findParticipant,
  leadOf,
  newParty,
  participantNames,
  removeParticipant,
  reservedName,
  routeTurn,
  setLead,
  slugId,
  validateParty,
} from './chat/party'
export {
  EVIDENCE_SEARCH_FROM,
  evidenceWords,
  matchesEvidence,
  MEDIA_ID_RE,
  MEDIA_NAME_RE,
  MEDIA_THUMB_MAX_BYTES,
  MEDIA_THUMB_SIDE,
  MEDIA_VERSION,
  sharedNamePrefix,
} from './showing/mediaEvidence'
export {
  MARK_ATTR,
  MARK_CANS,
  MARK_ID_RE,
  TARGET_ATTR,
  canOfRole,
  describeMarks,
  draftMarkId,
  duplicateMarkIds,
  markAllows,
  mergeMarks,
} from './marks/marks'
export { MARKS_FILE, parseMarksYaml, serializeMarksYaml } from './marks/marksFile'
export {
  GUEST_COOKIE,
  cleanGuestName,
  formatGuestCookie,
  guestActor,
  guestDisplayName,
  guestFallbackName,
  isGuestActor,
  newGuestId,
  parseGuestCookie,
  readGuestSession,
} from './talk/guests'
export { IMAGE_GENERATE, IMAGE_TOOLS } from './tools/catalogue/image'
export { CANVAS_PLACE_PRODUCT, PRODUCT_TOOLS } from './tools/catalogue/product'
