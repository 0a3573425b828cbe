/**
 * Works out from a window what kind of device shows the page and whether the page runs as an
 * installed app. detectDevice gathers the answers, which are read from the window at each call and
 * not cached. The small readers at the top replace absent browser facts with empty values, so a
 * window that lacks some of them still gets an answer.
 */
export type FormFactor = 'phone' | 'tablet' | 'desktop'

export interface DeviceFacts {
  formFactor: FormFactor
  ios: boolean
  iosSafari: boolean
  /** The page already runs as an installed app. */
  standalone: boolean
}

/** With what only some browsers tell. */
type Browser = Partial<Navigator> & { standalone?: boolean; userAgentData?: { mobile?: boolean } }

const TABLET_FROM_PX = 600
const INSTALLED_MODES = ['standalone', 'fullscreen', 'minimal-ui', 'window-controls-overlay']
/** Browsers and apps on iOS that name Safari in their agent without being it. */
const NOT_SAFARI = /CriOS|FxiOS|EdgiOS|OPiOS|YaBrowser|DuckDuckGo|Telegram|FBAN|FBAV|Instagram|Line\//i

const browserOf = (win: Window): Browser => win.navigator ?? {}
const agentOf = (win: Window) => browserOf(win).userAgent ?? ''
const touchPointsOf = (win: Window) => browserOf(win).maxTouchPoints ?? 0

export function mediaQuery(win: Window, query: string): MediaQueryList | null {
  // A window without matchMedia throws here too, and so counts as matching nothing.
  try {
    return win.matchMedia(query)
  } catch {
    return null
  }
}

const matches = (win: Window, query: string) => mediaQuery(win, query)?.matches === true

/** An iPad may call itself a Mac; its touch points give it away. */
export function isIOS(win: Window): boolean {
  const agent = agentOf(win)
  return /iPhone|iPad|iPod/i.test(agent) || (/Macintosh/i.test(agent) && touchPointsOf(win) > 1)
}

export function isIOSSafari(win: Window): boolean {
  const agent = agentOf(win)
  // "Version/17.0 … Safari/604.1" on an iPhone passes; the same agent with "CriOS/120" added does
  // not.
  return isIOS(win) && /Version\/\d/.test(agent) && /Safari\/\d/.test(agent) && !NOT_SAFARI.test(agent)
}

export function isStandalone(win: Window): boolean {
  return (
    browserOf(win).standalone === true ||
    INSTALLED_MODES.some((mode) => matches(win, `(display-mode: ${mode})`))
  )
}

export function formFactor(win: Window): FormFactor {
  const agent = agentOf(win)
  // A touch laptop gets past this line, and with a 1280 by 800 screen it ends as a tablet.
  if (touchPointsOf(win) === 0 && !matches(win, '(pointer: coarse)')) return 'desktop'
  if (/iPad/i.test(agent) || (isIOS(win) && /Macintosh/i.test(agent))) return 'tablet'
  if (/iPhone|iPod/i.test(agent) || browserOf(win).userAgentData?.mobile) return 'phone'
  if (/Android/i.test(agent)) return /Mobile/i.test(agent) ? 'phone' : 'tablet'
  // The shorter side does not change when the device is turned: 599 by 900 is a phone, 600 by 900
  // a tablet. An unknown size gives 0 and falls to tablet.
  const shorterSide = Math.min(win.screen?.width ?? 0, win.screen?.height ?? 0)
  return shorterSide > 0 && shorterSide < TABLET_FROM_PX ? 'phone' : 'tablet'
}

export function detectDevice(win: Window): DeviceFacts {
  return {
    formFactor: formFactor(win),
    ios: isIOS(win),
    iosSafari: isIOSSafari(win),
    standalone: isStandalone(win),
  }
}
