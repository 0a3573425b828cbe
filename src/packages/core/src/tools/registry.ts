/*
 * Gathers the declarations of the catalogue modules into one table keyed by tool name, and defines
 * lanes, which are lists of names for particular hosts. The table is built once, when the module
 * loads, and the order of its list becomes the order of its keys, so moving an entry changes what
 * hosts see. Lanes hold names rather than declarations: `clientToolDefs` resolves them against the
 * table, and `realtimeBokoOwnTools` does so for the mascot. Two tools with one name would collapse
 * into a single entry without an error, the later declaration winning.
 */
import * as account from './catalogue/account'
import * as apps from './catalogue/apps'
import * as blockCanvas from './catalogue/blockCanvas'
import * as board from './catalogue/board'
import * as browser from './catalogue/browser'
import * as calendar from './catalogue/calendar'
import * as canvasApps from './catalogue/canvasApps'
import * as code from './catalogue/code'
import * as day from './catalogue/day'
import * as documents from './catalogue/documents'
import * as experiments from './catalogue/experiments'
import * as image from './catalogue/image'
import * as library from './catalogue/library'
import * as machines from './catalogue/machines'
import * as mascot from './catalogue/mascot'
import * as memory from './catalogue/memory'
import * as navigation from './catalogue/navigation'
import * as product from './catalogue/product'
import * as settings from './catalogue/settings'
import * as shells from './catalogue/shells'
import * as terminals from './catalogue/terminals'
import * as ui from './catalogue/ui'
import * as whiteboard from './catalogue/whiteboard'
import * as workplace from './catalogue/workplace'
import { byName, type ToolDef } from './schema'

/**
 * Every tool that an agent or the assistant may call, in the order in which hosts list them. The catalogue only
 * declares: the desktop host and the service offer the tools to a model and carry the calls out.
 */
export const CLIENT_TOOLS = byName([
  navigation.SURFACE_OPEN_TOOL,
  navigation.NAV_BACK_TOOL,
  navigation.NAV_FORWARD_TOOL,
  account.FEEDBACK_REPORT_TOOL,
  machines.MACHINE_STATE_TOOL,
  machines.AGENT_RUN_TOOL,
  machines.AGENT_RUNS_TOOL,
  apps.APP_OPEN_TOOL,
  apps.APP_ACT_TOOL,
  canvasApps.CANVAS_APP_TOOLS.canvasAppRead,
  canvasApps.CANVAS_APP_TOOLS.canvasAppWrite,
  canvasApps.CANVAS_APP_TOOLS.canvasAppRun,
  experiments.EXPERIMENT_TOOLS.experimentCreate,
  experiments.EXPERIMENT_TOOLS.experimentRun,
  experiments.EXPERIMENT_TOOLS.experimentOutput,
  ...Object.values(image.IMAGE_TOOLS),
  whiteboard.WHITEBOARD_TOOLS.whiteboardRead,
  ...Object.values(product.PRODUCT_TOOLS),
  whiteboard.WHITEBOARD_TOOLS.whiteboardEdit,
  code.READ_FILE_TOOL,
  code.GIT_STATUS_TOOL,
  code.GIT_DIFF_TOOL,
  terminals.TERMINAL_TAIL_TOOL,
  terminals.TERMINAL_RENAME_TOOL,
  terminals.TERMINALS_LIST_TOOL,
  terminals.TERMINAL_WRITE_TOOL,
  terminals.TERMINAL_FOCUS_TOOL,
  terminals.AGENT_DISPATCH_TOOL,
  blockCanvas.CANVAS_EDIT_TOOL,
  blockCanvas.CANVAS_CREATE_VIEW_TOOL,
  navigation.GOTO_TOOL,
  blockCanvas.CANVAS_APPLY_TOOL,
  board.BOARD_READ_TOOL,
  board.ADD_TASK_TOOL,
  board.UPDATE_TASK_TOOL,
  day.DAY_READ_TOOL,
  day.DAY_TODO_ADD_TOOL,
  day.DAY_TODO_DONE_TOOL,
  day.DAY_FOCUS_START_TOOL,
  day.DAY_FOCUS_STOP_TOOL,
  day.DAY_JOURNAL_NOTE_TOOL,
  documents.APPLY_EDIT_TOOL,
  calendar.CALENDAR_READ_TOOL,
  calendar.SCHEDULE_TOOL,
  calendar.REMIND_TOOL,
  documents.DOC_WRITE_TOOL,
  library.LIBRARY_VALIDATE_TOOL,
  library.LIBRARY_ACT_TOOL,
  workplace.WORKSPACE_OVERVIEW_TOOL,
  ui.UI_ACT_TOOL,
  ui.UI_DO_TOOL,
  ui.UI_ACTIONS_TOOL,
  ui.UI_POINT_TOOL,
  browser.BROWSER_OPEN_TOOL,
  browser.BROWSER_READ_TOOL,
  browser.BROWSER_ACT_TOOL,
  browser.PAGE_READ_TOOL,
  browser.PAGE_ACT_TOOL,
  browser.FLOW_RUN_TOOL,
  workplace.STRIP_READ_TOOL,
  documents.DOCS_LIST_TOOL,
  documents.DOCS_SEARCH_TOOL,
  documents.DOCS_READ_TOOL,
  memory.MEMORY_SEARCH_TOOL,
  shells.SHELL_READ_TOOL,
  shells.SHELL_APPLY_TOOL,
  shells.SHELL_CREATE_TOOL,
  account.CONNECT_BOUGHT_ACCESS_TOOL,
  shells.TOOLSET_READ_TOOL,
  shells.TOOLSET_DRAFT_TOOL,
  settings.THEME_CATALOG_TOOL,
  settings.THEME_CREATE_TOOL,
  settings.THEME_PUBLISH_TOOL,
  account.COMPUTE_PLAN_TOOL,
  workplace.MARKS_HERE_TOOL,
  workplace.MARKS_DRAFT_TOOL,
  settings.SETTINGS_FIND_TOOL,
  settings.SETTINGS_SET_TOOL,
  memory.REMEMBER_TOOL,
  memory.RECALL_TOOL,
  library.READ_BOOK_TOOL,
  library.READ_DOCUMENT_TOOL,
  library.FIND_IN_BOOKS_TOOL,
  memory.FORGET_TOOL,
  memory.SKILL_SAVE_TOOL,
  memory.SKILL_USE_TOOL,
  mascot.TOGETHER_START_TOOL,
  mascot.TOGETHER_STOP_TOOL,
  mascot.LOOK_AT_WINDOW_TOOL,
  mascot.EXPRESS_TOOL,
  memory.SKILL_LIST_TOOL,
  apps.USE_INTEGRATION_TOOL,
])

/** What a language model that runs locally is offered. */
export const LOCAL_MODEL_TOOLS: readonly string[] = [
  navigation.GOTO,
  code.READ_FILE,
  code.GIT_STATUS,
  code.GIT_DIFF,
  terminals.TERMINAL_TAIL,
  terminals.TERMINALS_LIST,
  terminals.TERMINAL_WRITE,
  board.ADD_TASK,
  calendar.REMIND,
  calendar.SCHEDULE,
  calendar.CALENDAR_READ,
  documents.DOCS_SEARCH,
  documents.DOCS_LIST,
  documents.DOCS_READ,
  memory.MEMORY_SEARCH,
  whiteboard.WHITEBOARD_READ,
  browser.BROWSER_OPEN,
  ui.UI_ACT,
  workplace.STRIP_READ,
]

/** The mascot's own tools, offered in its realtime session. */
export const BOKO_OWN_TOOLS: readonly string[] = [
  memory.REMEMBER,
  memory.RECALL,
  memory.FORGET,
  memory.SKILL_SAVE,
  memory.SKILL_USE,
  mascot.TOGETHER_START,
  mascot.TOGETHER_STOP,
  mascot.LOOK_AT_WINDOW,
  memory.SKILL_LIST,
  apps.USE_INTEGRATION,
  mascot.EXPRESS,
  library.READ_BOOK,
  library.READ_DOCUMENT,
  library.FIND_IN_BOOKS,
]

/** What only the cloud lane offers. */
export const CLOUD_RAIL_ONLY_TOOLS: readonly string[] = [account.CONNECT_BOUGHT_ACCESS]

/** The declarations of the known names, each once, in the order given. Anything else is left out. */
export function clientToolDefs(names: unknown): ToolDef[] {
  // The argument is `unknown`, so its shape is tested at run time, and null or a bare string gives
  // an empty list instead of an error. Without this test the string 'goto' would be taken apart
  // into single characters by the `Set`.
  if (!Array.isArray(names)) return []
  // The `Set` drops repeats and keeps the place of the first: `['goto', 'goto', 'fly', 7,
  // 'read_file']` becomes goto, fly, 7, read_file, and the two known names remain. The type test
  // must come before the lookup, because an array such as `['goto']` would turn into the key
  // `goto`. `Object.hasOwn` keeps out inherited names such as `constructor`. Returning an empty
  // array from `flatMap` is what removes an entry without leaving a gap.
  return [...new Set<unknown>(names)].flatMap((name) =>
    typeof name === 'string' && Object.hasOwn(CLIENT_TOOLS, name) ? (CLIENT_TOOLS[name] ?? []) : [],
  )
}

/**
 * Resolves the mascot's lane in the order of `BOKO_OWN_TOOLS` and tags the declarations as
 * functions. A lane name that the table lacks would vanish here without an error, so a renamed
 * tool has to be renamed in its lane too.
 */
export function realtimeBokoOwnTools(): (ToolDef & { type: 'function' })[] {
  // The spread makes a new outer object, so the shared declaration in the table does not gain a
  // `type`. The copy is shallow: `parameters` is still the table's own object and must not be
  // changed by whoever receives the list.
  return clientToolDefs(BOKO_OWN_TOOLS).map((declaration) => ({ type: 'function', ...declaration }))
}
