/*
 * Holds the places of the app and the slots of the dock as plain data, with a few pure functions
 * over them. In SURFACES, labels are string keys that must be translated before a search can match
 * them, while keywords are matched as they stand. DOCK names tabs by name and pushed routes by
 * href, so the two lists are tied together only by equal strings. The last function compares them
 * and returns the dock's routes that SURFACES lacks, since the compiler cannot notice such a gap.
 */
import { links } from '../../controls/frame/links'
import type { StringKey } from '../../languages/strings'

/** One place that the switcher offers. */
export interface SurfaceEntry {
  /**
   * Has to be unique among the places. It need not resemble the route: the place shells opens
   * /runs.
   */
  readonly id: string
  /**
   * A key and not a text, so that one constant list serves each language and the words are looked
   * up when needed.
   */
  readonly label: StringKey
  /**
   * The search looks at labels and keywords only. A word that should find the place belongs in one
   * of those, even if the hint contains it.
   */
  readonly hint: StringKey
  readonly icon: string
  /**
   * Compared as a whole with the hrefs of the dock's routes, so a slash at the end or an added
   * parameter would make it a different place there.
   */
  readonly href: string
  /** The tab's name, for a place that is one of the tabs. */
  readonly tab?: string
  /**
   * English and Russian stand together, so either finds the place whatever the language of the
   * app. Capitals do no harm, as the search lowers both sides. Order counts: when the label does
   * not match, the first keyword that contains the term alone decides the score, 1.5 if it starts
   * with the term and 1 if not. In devices, the term "out" first meets "sign out" and so gets 1.
   */
  readonly keywords: readonly string[]
  /**
   * A new group also needs an entry in GROUPS: for a blank query the grid is built from its keys,
   * and cells of a group missing there would be left out.
   */
  readonly group: 'work' | 'me'
  /** The place plays a demo while no machine is selected. */
  readonly demoWithoutMachine?: boolean
}

/** Every place of the app that has a name of its own. The order is the switcher's. */
export const SURFACES: readonly SurfaceEntry[] = [
  {
    id: 'bokostore',
    label: 'nav.bokostore',
    hint: 'nav.hint.bokostore',
    icon: 'code',
    href: '/bokostore',
    keywords: ['bokostore', 'store', 'mcp', 'models', 'plugins', 'магазин', 'каталог', 'модели'],
    group: 'work',
  },
  {
    id: 'home',
    label: 'one.dock.chat',
    hint: 'nav.hint.home',
    icon: 'spark',
    href: '/',
    tab: 'index',
    keywords: ['home', 'boko', 'chat', 'дом', 'главная', 'чат'],
    group: 'work',
  },
  {
    id: 'tasks',
    label: 'task.title',
    hint: 'task.hint',
    icon: 'code',
    href: '/tasks',
    tab: 'tasks',
    keywords: [
      'tasks',
      'codex',
      'agents',
      'diff',
      'runs',
      'threads',
      'задачи',
      'агенты',
      'дифф',
      'треды',
      'прогоны',
    ],
    group: 'work',
  },
  {
    id: 'shells',
    label: 'tab.runs',
    hint: 'nav.hint.shells',
    icon: 'runs',
    href: '/runs',
    tab: 'runs',
    keywords: ['shells', 'terminal', 'pty', 'runs', 'sessions', 'шеллы', 'терминал', 'сессии', 'прогоны'],
    group: 'work',
  },
  {
    id: 'zavivedod',
    label: 'tab.zavivedod',
    hint: 'nav.hint.zavivedod',
    icon: 'inbox',
    href: '/zavivedod',
    tab: 'zavivedod',
    keywords: ['zavivedod', 'approve', 'verdict', 'gate', 'вердикт', 'апрув', 'очередь'],
    group: 'work',
  },
  {
    id: 'board',
    label: 'tab.board',
    hint: 'nav.hint.board',
    icon: 'grid',
    href: '/board',
    tab: 'board',
    keywords: ['board', 'kanban', 'tasks', 'доска', 'канбан', 'задачи'],
    group: 'work',
  },
  {
    id: 'todo',
    label: 'nav.todo',
    hint: 'nav.hint.todo',
    icon: 'check',
    href: '/todo',
    keywords: ['todo', 'to do', 'decision', 'promise', 'туду', 'дела', 'решение', 'обещание', 'список'],
    group: 'work',
  },
  {
    id: 'calendar',
    label: 'nav.calendar',
    hint: 'nav.hint.calendar',
    icon: 'bell',
    href: '/calendar',
    keywords: [
      'calendar',
      'agenda',
      'schedule',
      'event',
      'meeting',
      'reminder',
      'remind',
      'календарь',
      'повестка',
      'расписание',
      'событие',
      'встреча',
      'напоминание',
      'напомнить',
    ],
    group: 'work',
  },
  {
    id: 'machines',
    label: 'one.dock.machines',
    hint: 'nav.hint.machines',
    icon: 'compute',
    href: '/machines',
    tab: 'machines',
    keywords: ['machines', 'computers', 'fleet', 'devices', 'машины', 'компьютеры', 'парк'],
    group: 'work',
  },
  {
    id: 'pults',
    label: 'nav.pults',
    hint: 'nav.hint.pults',
    icon: 'grid',
    href: '/pults',
    keywords: ['pult', 'pults', 'remote', 'shell', 'tiles', 'пульт', 'пульты', 'шелл'],
    group: 'work',
  },
  {
    id: 'shared-canvas',
    label: 'nav.sharedCanvas',
    hint: 'nav.hint.sharedCanvas',
    icon: 'canvas',
    href: '/space',
    tab: 'space',
    keywords: ['canvas', 'board', 'BOKO', 'shared', 'канвас', 'доска', 'совместная'],
    group: 'work',
  },
  {
    id: 'canvas',
    label: 'nav.canvas',
    hint: 'nav.hint.canvas',
    icon: 'canvas',
    href: '/canvas',
    keywords: ['canvas', 'map', 'graph', 'blocks', 'канвас', 'карта', 'граф', 'блоки'],
    group: 'work',
    demoWithoutMachine: true,
  },
  {
    id: 'loop',
    label: 'nav.loop',
    hint: 'nav.hint.loop',
    icon: 'play',
    href: '/loop',
    keywords: ['loop', 'task', 'new', 'agent', 'луп', 'задача', 'запустить', 'агент'],
    group: 'work',
  },
  {
    id: 'talk',
    label: 'nav.talk',
    hint: 'nav.hint.talk',
    icon: 'chat',
    href: '/talk',
    keywords: [
      'connect',
      'messages',
      'chat',
      'talk',
      'dm',
      'call',
      'room',
      'meet',
      'сообщения',
      'чат',
      'переписка',
      'связь',
      'звонок',
      'комната',
      'встреча',
    ],
    group: 'work',
  },
  {
    id: 'docs',
    label: 'nav.docs',
    hint: 'nav.hint.docs',
    icon: 'form',
    href: links.files({ view: 'docs' }),
    keywords: [
      'docs',
      'doc',
      'md',
      'markdown',
      'spec',
      'wiki',
      'notes',
      'доки',
      'документы',
      'документация',
      'спека',
      'заметки',
    ],
    group: 'work',
  },
  {
    id: 'knowledge',
    label: 'nav.knowledge',
    hint: 'nav.hint.knowledge',
    icon: 'form',
    href: '/knowledge',
    keywords: [
      'knowledge',
      'books',
      'book',
      'epub',
      'offline',
      'flight',
      'plane',
      'notes',
      'знания',
      'книги',
      'книга',
      'офлайн',
      'самолет',
      'самолёт',
      'полёт',
      'полет',
    ],
    group: 'work',
  },
  {
    id: 'files',
    label: 'nav.files',
    hint: 'nav.hint.files',
    icon: 'db',
    href: '/files',
    keywords: ['files', 'repo', 'code', 'файлы', 'репозиторий', 'код'],
    group: 'work',
  },
  {
    id: 'machine',
    label: 'nav.machine',
    hint: 'nav.hint.machine',
    icon: 'integ',
    href: '/machine',
    keywords: [
      'machine',
      'computer',
      'pair',
      'node',
      'runner',
      'connect',
      'машина',
      'компьютер',
      'нода',
      'подключить',
    ],
    group: 'work',
  },
  {
    id: 'devices',
    label: 'nav.devices',
    hint: 'nav.hint.devices',
    icon: 'compute',
    href: '/devices',
    keywords: [
      'devices',
      'device center',
      'sessions',
      'machines',
      'computes',
      'revoke',
      'approve',
      'sign out',
      'pair',
      'устройства',
      'сессии',
      'машины',
      'доступ',
      'отозвать',
      'выйти',
    ],
    group: 'me',
  },
  {
    id: 'inbox',
    label: 'nav.inbox',
    hint: 'nav.hint.inbox',
    icon: 'bell',
    href: '/inbox',
    keywords: ['inbox', 'notifications', 'входящие', 'уведомления'],
    group: 'me',
  },
  {
    id: 'faces',
    label: 'faces.title',
    hint: 'faces.hint',
    icon: 'spark',
    href: '/faces',
    keywords: ['faces', 'face', 'studio', 'look', 'мордочки', 'мордочка', 'лицо', 'студия', 'вид'],
    group: 'me',
  },
  {
    id: 'profile',
    label: 'profile.title',
    hint: 'nav.hint.profile',
    icon: 'shield',
    href: '/profile',
    keywords: ['profile', 'account', 'sign out', 'профиль', 'аккаунт', 'выход'],
    group: 'me',
  },
  {
    id: 'feedback',
    label: 'nav.feedback',
    hint: 'nav.hint.feedback',
    icon: 'chat',
    href: '/feedback',
    keywords: ['feedback', 'bug', 'idea', 'report', 'support', 'фидбек', 'баг', 'идея', 'ошибка', 'отзыв'],
    group: 'me',
  },
  {
    id: 'desktop',
    label: 'nav.desktop',
    hint: 'nav.hint.desktop',
    icon: 'code',
    href: '/desktop',
    keywords: ['desktop', 'ide', 'editor', 'browser', 'webview', 'десктоп', 'иде', 'редактор', 'планшет'],
    group: 'me',
  },
]

/** One slot of the dock: a tab, BOKO's own tab, a pushed route, or the switcher to everything else. */
export type DockEntry =
  | {
      /**
       * This kind and buddy carry a tab's name in place of an href, so code has to check the kind
       * before it reads either field.
       */
      readonly kind: 'tab'
      /**
       * Belongs to the dock alone. The tab index has the id chat here but home in SURFACES, so the
       * two lists cannot be matched by id.
       */
      readonly id: string
      readonly name: string
      readonly label: StringKey
      readonly icon: string
    }
  | { readonly kind: 'buddy'; readonly id: string; readonly name: string; readonly label: StringKey }
  | {
      /**
       * Both kinds carry an href, but only a route is checked against SURFACES. The slot of kind
       * all opens /switch, which is not listed there.
       */
      readonly kind: 'route' | 'all'
      readonly id: string
      /**
       * For a route slot it must not end in a slash: the focus check adds its own, so /talk/ would
       * look for paths that begin with /talk// and miss /talk/42.
       */
      readonly href: string
      readonly label: StringKey
      readonly icon: string
    }

/**
 * The order here is also the order of dockTabNames, which keeps the tab and buddy slots and gives
 * index, machines, buddy. The one route, /talk, is the href of the place talk, so the check for
 * missing routes returns an empty list.
 */
export const DOCK: readonly DockEntry[] = [
  { kind: 'tab', id: 'chat', name: 'index', label: 'one.dock.chat', icon: 'spark' },
  { kind: 'tab', id: 'machines', name: 'machines', label: 'one.dock.machines', icon: 'compute' },
  { kind: 'buddy', id: 'buddy', name: 'buddy', label: 'tab.pet' },
  { kind: 'route', id: 'bokonet', href: '/talk', label: 'one.dock.bokonet', icon: 'chat' },
  { kind: 'all', id: 'all', href: '/switch', label: 'one.dock.other', icon: 'more' },
]

/** The tabs that have a slot of their own. */
export const dockTabNames = (): string[] =>
  DOCK.flatMap((entry) => (entry.kind === 'tab' || entry.kind === 'buddy' ? [entry.name] : []))

/** Whether a path lies at or below the place that a route slot opens. */
export function routeSlotFocused(href: string, path: string | null | undefined): boolean {
  // The added slash keeps the match to whole segments: for /talk, the path /talk/42 counts and
  // /talker does not. An empty, null or undefined path gives false. The href / would not cover the
  // paths below it, since its prefix becomes //.
  return path === href || Boolean(path?.startsWith(`${href}/`))
}

/** Routes of the dock that the switcher would fail to offer; there should be none. */
export const dockRoutesMissingFromSurfaces = (): string[] =>
  DOCK.flatMap((entry) => (entry.kind === 'route' ? [entry.href] : [])).filter(
    (href) => !SURFACES.some((surface) => surface.href === href),
  )
