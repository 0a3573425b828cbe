import { currentAppOrigin } from '../../service/origins'

/** The window width from which the web workspace fits. */
export const DESKTOP_WIDTH = 900

export const DESKTOP_URL = `${currentAppOrigin()}/`

export const DESKTOP_CHOICE_KEY = 'crv.mobile.desktopOffer'

/** What the person answered to the offer of the desktop workspace. */
export type DesktopChoice = 'unanswered' | 'dismissed' | 'taken'

interface Offer {
  /** The desktop layout is already shown. */
  inDesktop: boolean
  choice: DesktopChoice
  tablet: boolean
  width: number
}

export function shouldOfferDesktop({ inDesktop, choice, tablet, width }: Offer): boolean {
  return !inDesktop && choice === 'unanswered' && (tablet || width >= DESKTOP_WIDTH)
}

type ChoiceStorage = Pick<Storage, 'getItem' | 'setItem'>

export function readDesktopChoice(storage: ChoiceStorage | null | undefined): DesktopChoice {
  try {
    const choice = storage?.getItem(DESKTOP_CHOICE_KEY)
    return choice === 'dismissed' || choice === 'taken' ? choice : 'unanswered'
  } catch {
    return 'unanswered'
  }
}

/** Keeps the answer where there is a storage that takes it. */
export function writeDesktopChoice(choice: DesktopChoice, storage: ChoiceStorage | null | undefined): void {
  try {
    storage?.setItem(DESKTOP_CHOICE_KEY, choice)
  } catch {
    // The offer comes back next time.
  }
}
