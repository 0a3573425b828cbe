/*
 * Declares the tools that read and reshape the left rail, create a shell of the person's own, and
 * read and propose tool sets. They depend on reading before writing: keys from shell_read feed
 * shell_apply and the rail of shell_create, and ids and templates from toolset_read feed
 * toolset_draft. The two reading tools take no parameters. The three writing tools take an
 * optional why, which is addressed to the person.
 */
import { anyObject, array, boolean, choice, object, required, string, strings, tool } from '../schema'

/**
 * One flat object covers the five operations, so only op is required; the prefix of a description
 * names the operations that use the field. Moving a button to the end is { op: 'move', key:
 * 'board', before: 'end' }, while renaming it takes key and name. It must stand above shell_apply,
 * whose declaration reads it as soon as the module loads.
 */
const railOperation = object({
  op: required(choice(['move', 'hide', 'show', 'rename', 'add'])),
  key: string('move, hide, show, rename: ключ кнопки или её точное имя.'),
  before: string('move: ключ кнопки, перед которой встать, или "end" — в конец рейла.'),
  name: string('rename: новое имя; add: имя новой кнопки.'),
  url: string('add: адрес HTTP или HTTPS.'),
  kind: choice(['link', 'worker'], 'add: link открывает страницу, worker вызывает эндпоинт.'),
})

export const SHELL_READ = 'shell_read'
export const SHELL_READ_TOOL = tool(
  SHELL_READ,
  `ПРОЧИТАТЬ левый рейл IDE: кнопки по порядку с ключами и именами, а также скрытые двери. Ничего не
    меняет. Вызывай перед shell_apply и когда спрашивают, что стоит на рейле.`,
)

export const SHELL_APPLY = 'shell_apply'
/**
 * No field is required, because ops, manifest and undo are alternative ways to state the change.
 * Taking back the last change is just { undo: true }.
 */
export const SHELL_APPLY_TOOL = tool(
  SHELL_APPLY,
  `ИЗМЕНИТЬ левый рейл списком операций ops (move — переставить, hide — скрыть, show — вернуть скрытую
    кнопку, rename — переименовать, add — добавить) или целым манифестом либо отменить последнее
    изменение. Ключи бери из shell_read. Человеку покажут, что изменится, и спросят. Отказ — обычный
    ответ: ничего не изменено, не обходи его.`,
  {
    ops: array(railOperation),
    manifest: anyObject('Манифест рейла целиком: { "corvane": "shell", "version": 1, "rail": … }.'),
    undo: boolean('true возвращает рейл, каким он был до последнего изменения.'),
    why: string('Одна строка человеку: зачем.'),
  },
)

export const SHELL_CREATE = 'shell_create'
/**
 * In rail the order of the addresses is the order of the buttons, and the three forms may be
 * mixed, as in ['board', 'door:chats', 'app:notes']. The apps list is separate from it: there each
 * entry needs an id and may add a release.
 */
export const SHELL_CREATE_TOOL = tool(
  SHELL_CREATE,
  `СОЗДАТЬ человеку собственную оболочку (рабочее место со своим рейлом) и перевести его в неё. Она
    записывается в проект как ".corvane/shells/<slug>.yaml". Человека спросят. Отказ — обычный ответ:
    ничего не создано, не обходи его.`,
  {
    name: required(string('Имя оболочки.')),
    desc: string('Для чего она, одной строкой.'),
    for: string('Для кого она, одной фразой.'),
    tone: string('developer, founder, sales, researcher или своё слово.'),
    rail: strings(`Адреса кнопок по порядку: ключ встроенной кнопки из shell_read, "door:<key>" для двери,
        "app:<appId>" для приложения.`),
    apps: array(object({ id: required(string()), release: string() })),
    face: boolean('Положить рядом стартовую страницу-лицо "<slug>.html"; по умолчанию true.'),
    why: string('Одна строка человеку: зачем.'),
  },
)

export const TOOLSET_READ = 'toolset_read'
export const TOOLSET_READ_TOOL = tool(
  TOOLSET_READ,
  `READ the person's tool sets (named groups of toolpad tools, made by them or by you), the tools that
    can be placed in this window, and the templates for made tools. Changes nothing. Call it before
    toolset_draft, so that a draft names only tools that exist.`,
)

export const TOOLSET_DRAFT = 'toolset_draft'
/**
 * An entry of tools points at something that exists, by id or by url, while an entry of made names
 * a template to build from, which is why they are two lists. No field inside the entries is
 * required, since a builtin tool is given by id and a link by url.
 */
export const TOOLSET_DRAFT_TOOL = tool(
  TOOLSET_DRAFT,
  `PROPOSE a tool set drawn from the conversation: its name, the listed tools (by id or as links) and the
    tools to make from templates. Call toolset_read first. The person is asked before the set is saved; a
    refusal is an ordinary result, and nothing is saved. Nothing is installed either way: the person
    places the set on a shell and installs made tools from the editor.`,
  {
    name: required(string('The name of the set.')),
    desc: string('What the set is for, in one line.'),
    tools: array(
      object({
        id: string('A tool id from toolset_read, such as "board", "door:chats" or "app:<appId>".'),
        name: string('The name on the toolpad. Default: its name on the shelf.'),
        kind: string('builtin (default), link or worker.'),
        url: string('link, worker: an HTTP or HTTPS address.'),
      }),
      'The tools of the set, in order.',
    ),
    made: array(
      object({
        name: string(),
        template: string('A template from toolset_read: blank, memo or board-count.'),
        summary: string('What the tool does, in one line.'),
      }),
      'Tools to make from a template; the person edits their bodies later.',
    ),
    why: string('One line for the person on why this set.'),
  },
)
