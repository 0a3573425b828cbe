/*
 * Declares the tools with which the model moves the person around the interface: one opens a
 * single item, one opens a whole screen or shell, and two step through the history of moves. Each
 * tool name is an exported constant that is also passed to tool, so other code can match on it
 * without repeating the string. Nothing here performs a move; the declarations tell the model what
 * it may send.
 */
import { boolean, choice, required, string, tool } from '../schema'

export const GOTO = 'goto'
/**
 * Only kind is required, because board and canvas have no ref. A call for a block is { kind:
 * 'block', ref: '#3' }, while { kind: 'board' } is complete by itself.
 */
export const GOTO_TOOL = tool(
  GOTO,
  `ОТКРЫТЬ человеку место: файл в редакторе, блок на канвасе, вкладку терминала, доску, карточку,
    заметки, ссылку. Вызывай, вместо того чтобы диктовать путь. Согласия не нужно: переход виден на
    баннере и отменяется одним нажатием. Один переход на просьбу, а не на каждый абзац.`,
  {
    kind: required(
      choice(['file', 'block', 'shell', 'card', 'note', 'url', 'board', 'canvas'], 'Что открыть.'),
    ),
    ref: string(`Адрес. file: путь от корня проекта; block: "#N"; shell: id вкладки терминала; card: id карточки;
        url: ссылка. board и canvas открываются целиком, без ref.`),
  },
)

export const SURFACE_OPEN = 'surface_open'
/**
 * Neither argument is marked required, since leaving address out is a request of its own.
 */
export const SURFACE_OPEN_TOOL = tool(
  SURFACE_OPEN,
  `OPEN a whole screen for the person: a surface by id ("board", "canvas", "code", "browser",
    "computers", "office" where the agents are, "store", "settings", "qa", "delivery", "memory" and
    others), or a shell by address or name. Without an address it lists what can be opened. For files,
    blocks, terminals and cards use goto instead. No consent is asked: a bar with a way back announces the
    move. Make at most one move per request.`,
  {
    address:
      string(`A surface id, "surface:<id>", "shell:<slug>" or the name of a shell. Empty or absent: list the
        places.`),
    enter:
      boolean(`True moves the whole place into that shell (its rail and panels) instead of opening it as a tab.
        Default false.`),
  },
)

export const NAV_BACK = 'nav_back'
/**
 * It takes no parameters, so going back three places takes three calls.
 */
export const NAV_BACK_TOOL = tool(
  NAV_BACK,
  `GO BACK to where the person was before the last move (screen, tab, file and line), whether their click
    or your goto made it. Call it on "go back", «верни как было». Each call is one step. The result names
    the place reached, or says that the history holds no earlier place.`,
)

export const NAV_FORWARD = 'nav_forward'
export const NAV_FORWARD_TOOL = tool(
  NAV_FORWARD,
  `GO FORWARD: repeat the move that nav_back, or the person's own back key, undid. Each call is one step.
    The result names the place reached, or says that nothing lies ahead.`,
)
