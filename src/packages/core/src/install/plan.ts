/*
 * Works out what a web front end should offer a device about installing, and supplies the words
 * for that offer. decideInstall compares the surface that the page runs on with the one that
 * targetFor gives for the device, and returns an InstallPlan. copyFor then turns the plan into
 * text, or into null when there is nothing to offer. Neither keeps state, so the outcome depends
 * on the arguments and the two default origins alone.
 */
import { APP_ORIGIN, MOBILE_ORIGIN } from '../origins'
import type { DeviceFacts } from './device'

/** The two web front ends: one for phones, one for tablets and larger screens. */
export type Surface = 'mobile' | 'app'

export type InstallPlan =
  | { action: 'none'; reason: 'installed' | 'desktop' | 'no-prompt' }
  | { action: 'prompt' | 'guide-ios'; target: Surface }
  | { action: 'open'; target: Surface; url: string }

export interface InstallCopy {
  title: string
  body: string
  cta: string | null
  steps?: string[]
}

export type Origins = Partial<Record<Surface, string>>

/** The front end that a device belongs on. */
export function targetFor({ formFactor }: DeviceFacts): Surface | null {
  if (formFactor === 'desktop') return null
  return formFactor === 'phone' ? 'mobile' : 'app'
}

export function decideInstall(page: {
  surface: Surface
  device: DeviceFacts
  hasNativePrompt: boolean
  origins?: Origins
}): InstallPlan {
  const { surface, device, hasNativePrompt, origins } = page
  // Tested first, so an app that already runs standalone gets no offer, even on a desktop or on
  // the other surface.
  if (device.standalone) return { action: 'none', reason: 'installed' }
  const target = targetFor(device)
  if (!target) return { action: 'none', reason: 'desktop' }
  // A phone on 'app' has the target 'mobile' and is sent there. The plans below therefore arise
  // only when the page is already on the right surface.
  if (target !== surface)
    return {
      action: 'open',
      target,
      url: origins?.[target] ?? (target === 'mobile' ? MOBILE_ORIGIN : APP_ORIGIN),
    }
  // iOS outside Safari falls through to 'no-prompt', even when hasNativePrompt is true.
  if (device.ios && device.iosSafari) return { action: 'guide-ios', target }
  return hasNativePrompt && !device.ios
    ? { action: 'prompt', target }
    : { action: 'none', reason: 'no-prompt' }
}

const title = 'Install Corvane'
const OPEN_BODY: Record<Surface, string> = {
  mobile: 'Your machines in your pocket: sessions, approvals and BOKO, as an app.',
  app: 'This screen is big enough for the full workspace: install it as an app.',
}

export function copyFor(plan: InstallPlan): InstallCopy | null {
  switch (plan.action) {
    case 'none':
      return null
    case 'open':
      return { title, body: OPEN_BODY[plan.target], cta: 'Install' }
    case 'prompt':
      return { title, body: 'Runs full screen, opens from your home screen, works offline.', cta: 'Install' }
    // There is no button to press here, so cta is null and the steps carry the instructions.
    case 'guide-ios':
      return {
        title,
        body: 'Two taps in Safari and BOKO lives on your home screen: full screen, no browser bar.',
        cta: null,
        steps: ['Tap the Share button below', 'Choose “Add to Home Screen”'],
      }
  }
}
