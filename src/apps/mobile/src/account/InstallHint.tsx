/*
 * Draws a card that offers to add the web app to the home screen, driven by a controller taken
 * from context. Without a controller nothing is drawn. With one, the card follows the controller's
 * plan, and a press calls its act(), whose answer or failure decides whether the guide or an error
 * appears.
 */
import type { InstallController } from '@corvane/core/install/controller'
import { createContext, use, useState, useSyncExternalStore } from 'react'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { Heading, Hint } from '../controls/Txt'
import { defineCopy } from '../languages/defineCopy'
import { useTheme } from '../theme/useTheme'

const useCopy = defineCopy({
  en: {
    title: 'Corvane on your home screen',
    optional: 'Optional. You can keep using Corvane in your browser.',
    add: 'Add to home screen',
    guide: 'In the Share menu, choose “Add to Home Screen”.',
    gotIt: 'Got it',
    failed: 'Could not open installation. You can continue in your browser.',
  },
  ru: {
    title: 'Corvane на главном экране',
    optional: 'Это необязательно: Corvane работает и в браузере.',
    add: 'Добавить на главный экран',
    guide: 'В меню «Поделиться» выбери «На экран „Домой“».',
    gotIt: 'Понятно',
    failed: 'Не удалось открыть установку. Можно продолжить в браузере.',
  },
})

/** A web front end provides its controller here. The phone app is installed already, and provides none. */
export const InstallControllerContext = createContext<InstallController | null>(null)

/** Offers to put a web front end on the home screen. */
export function InstallHint() {
  const controller = use(InstallControllerContext)
  // The offer is a component of its own because its hooks need a controller, and hooks may not be
  // called conditionally.
  return controller && <Offer controller={controller} />
}

function Offer({ controller }: { controller: InstallController }) {
  const theme = useTheme()
  const copy = useCopy()
  // Both functions are passed without their object, so a controller must not rely on "this" in
  // them. plan() has to return the same object until something changes, or React keeps drawing
  // again.
  const { action } = useSyncExternalStore(controller.subscribe, controller.plan)
  const [step, setStep] = useState<'offer' | 'guide' | 'failed'>('offer')
  // Other actions have nothing to offer here. The return has to stay below the hooks, so that
  // their order holds when the plan changes.
  if (action !== 'prompt' && action !== 'guide-ios') return null

  const guiding = step === 'guide'
  // Going back to 'offer' first takes away an earlier error before the new try. guiding keeps its
  // value from this drawing, so the press on "Got it" still ends here although the step was just
  // reset.
  const onPress = () => {
    setStep('offer')
    if (guiding) return
    // An answer other than 'guide' leaves the step at 'offer', and from there the controller's
    // plan decides whether the card stays.
    controller.act().then(
      (answer) => answer === 'guide' && setStep('guide'),
      () => setStep('failed'),
    )
  }

  return (
    <View style={[styles.card, { backgroundColor: theme.surface, borderColor: theme.border }]}>
      <Heading>{copy.title}</Heading>
      <Hint>{copy.optional}</Hint>
      {guiding && <Hint color="ink">{copy.guide}</Hint>}
      <Button label={guiding ? copy.gotIt : copy.add} onPress={onPress} />
      {step === 'failed' && (
        <Hint role="alert" color="neg">
          {copy.failed}
        </Hint>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10, marginTop: 20, padding: 16, borderRadius: 16, borderWidth: 1 },
})
