import { detectDevice, mediaQuery } from './device'
import { decideInstall, type InstallPlan, type Origins, type Surface } from './plan'

/** How long a "not now" holds. */
export const DISMISS_DAYS = 14

const DISMISS_MS = DISMISS_DAYS * 86_400_000
const DISMISSED_KEY = 'crv.pwa.install.dismissed'

type Choice = 'accepted' | 'dismissed'

/** The browser's own offer to install. It can be shown once. */
interface PromptEvent extends Event {
  prompt(): Promise<unknown>
  userChoice: Promise<{ outcome: Choice }>
}

export interface InstallOptions {
  surface: Surface
  origins?: Origins
  /** A page's early script may leave a prompt on it that came before there was a controller. */
  win?: Window & { __crvInstallPrompt?: PromptEvent | null }
  now?: () => number
}

export interface InstallController {
  plan(): InstallPlan
  subscribe(listener: (plan: InstallPlan) => void): () => void
  /** Does what the plan offers. */
  act(): Promise<Choice | 'navigated' | 'guide' | 'noop'>
  dismiss(): void
  destroy(): void
}

/** Listeners hear of a new plan only when this text has changed. */
function identity(plan: InstallPlan): string {
  if (plan.action === 'none') return `none ${plan.reason}`
  return plan.action === 'open' ? `open ${plan.url}` : plan.action
}

export function createInstallController(options: InstallOptions): InstallController {
  const { surface, origins, now = Date.now } = options
  const win: NonNullable<InstallOptions['win']> = options.win ?? window
  const listeners = new Set<(plan: InstallPlan) => void>()
  let held = win.__crvInstallPrompt ?? null
  let installed = false
  /** Stands in for a storage that refused the dismissal: the offer must still go away. */
  let unstoredDismissal: string | null = null
  let plan = compute()

  function storedDismissal(): string | null {
    try {
      return win.localStorage.getItem(DISMISSED_KEY)
    } catch {
      return null
    }
  }

  function dismissedRecently(): boolean {
    const text = unstoredDismissal ?? storedDismissal()
    return Boolean(text) && Number.isFinite(Number(text)) && now() - Number(text) < DISMISS_MS
  }

  function compute(): InstallPlan {
    if (installed) return { action: 'none', reason: 'installed' }
    if (dismissedRecently()) return { action: 'none', reason: 'no-prompt' }
    return decideInstall({ surface, device: detectDevice(win), hasNativePrompt: held !== null, origins })
  }

  function refresh() {
    const next = compute()
    if (identity(next) === identity(plan)) return
    plan = next
    for (const listener of [...listeners]) listener(next)
  }

  function onPrompt(event: Event) {
    event.preventDefault()
    held = event as PromptEvent
    refresh()
  }

  function onInstalled() {
    installed = true
    held = null
    refresh()
  }

  async function ask(prompt: PromptEvent): Promise<Choice> {
    held = null
    // A later controller must not take over a prompt that is used up.
    win.__crvInstallPrompt = null
    await prompt.prompt()
    const { outcome } = await prompt.userChoice
    if (outcome === 'accepted') installed = true
    refresh()
    return outcome
  }

  const displayMode = mediaQuery(win, '(display-mode: standalone)')
  win.addEventListener('beforeinstallprompt', onPrompt)
  win.addEventListener('appinstalled', onInstalled)
  displayMode?.addEventListener?.('change', refresh)

  return {
    plan: () => plan,
    subscribe(listener) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    async act() {
      if (plan.action === 'guide-ios') return 'guide'
      if (plan.action === 'prompt' && held) return ask(held)
      if (plan.action !== 'open') return 'noop'
      win.location?.assign(plan.url)
      return 'navigated'
    },
    dismiss() {
      try {
        win.localStorage.setItem(DISMISSED_KEY, String(now()))
      } catch {
        unstoredDismissal = String(now())
      }
      refresh()
    },
    destroy() {
      listeners.clear()
      win.removeEventListener('beforeinstallprompt', onPrompt)
      win.removeEventListener('appinstalled', onInstalled)
      displayMode?.removeEventListener?.('change', refresh)
    },
  }
}
