/*
 * Draws the install offer as a card on the page and keeps it in step with the controller's plan.
 * Mounting creates the controller, adds the styles, subscribes the redraw and then draws the
 * current plan once itself, since subscribing reports only later changes. A click goes back to the
 * controller, and the plan that results from it redraws or removes the card.
 */
import { INSTALL_CSS } from './bannerStyles'
import { createInstallController, type InstallController, type InstallOptions } from './controller'
import { copyFor, type InstallCopy, type InstallPlan } from './plan'

const STYLE_ID = 'crv-pwa-install-style'

export interface BannerOptions extends InstallOptions {
  /** The page's body unless given. */
  container?: Element
  /** The person accepted, or is on the way to the other front end. */
  onInstalled?: () => void
}

function buildBanner(page: Document, copy: InstallCopy, act: () => void, dismiss: () => void): HTMLElement {
  function make(tag: string, className: string, ...children: (Node | string)[]) {
    const element = page.createElement(tag)
    if (className) element.className = className
    // Strings are appended as text nodes, so the copy is never parsed as markup.
    element.append(...children)
    return element
  }
  const button = (className: string, label: string, onclick: () => void) =>
    Object.assign(make('button', className, label), { type: 'button', onclick })

  const cube = make('div', 'crv-pwa-cube', '^_^')
  cube.setAttribute('aria-hidden', 'true')
  const text = make(
    'div',
    'crv-pwa-text',
    make('div', 'crv-pwa-title', copy.title),
    make('div', 'crv-pwa-body', copy.body),
  )
  if (copy.steps) text.append(make('ol', 'crv-pwa-steps', ...copy.steps.map((step) => make('li', '', step))))
  if (copy.cta)
    text.append(
      make(
        'div',
        'crv-pwa-actions',
        button('crv-pwa-cta', copy.cta, act),
        button('crv-pwa-later', 'Not now', dismiss),
      ),
    )
  const close = button('crv-pwa-close', '×', dismiss)
  close.setAttribute('aria-label', 'Dismiss')

  const banner = make('div', 'crv-pwa', cube, text, close)
  banner.setAttribute('role', 'dialog')
  banner.setAttribute('aria-label', copy.title)
  return banner
}

/** Shows the offer to install on a plain page, whenever there is one to make. */
export function mountInstallBanner(options: BannerOptions): {
  controller: InstallController
  destroy(): void
} {
  // A given container decides the document, so the styles land beside the card even in another
  // frame. Reading through globalThis gives undefined outside a browser, which leads to the clear
  // error below.
  const page = options.container?.ownerDocument ?? globalThis.document
  if (!page) throw new Error('mountInstallBanner: no document')
  const controller = createInstallController(options)
  const container = options.container ?? page.body
  // The id keeps a second mount from adding the styles again. destroy leaves them in place,
  // because another banner may still need them.
  if (!page.getElementById(STYLE_ID))
    page.head.append(Object.assign(page.createElement('style'), { id: STYLE_ID, textContent: INSTALL_CSS }))

  async function act() {
    // A prompt that the browser refuses to show installs nothing.
    const answer = await controller.act().catch(() => null)
    if (answer === 'accepted' || answer === 'navigated') options.onInstalled?.()
  }

  let banner: HTMLElement | null = null
  function draw(plan: InstallPlan) {
    banner?.remove()
    const copy = copyFor(plan)
    // Without copy for the plan, banner becomes null and the old card stays gone.
    banner = copy && buildBanner(page, copy, act, controller.dismiss)
    if (banner) container.append(banner)
  }

  controller.subscribe(draw)
  draw(controller.plan())
  return {
    controller,
    destroy() {
      // The controller goes first: with its listeners cleared, no later plan can draw a new card.
      controller.destroy()
      banner?.remove()
    },
  }
}
