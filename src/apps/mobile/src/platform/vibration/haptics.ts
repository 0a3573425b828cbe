import * as Haptics from 'expo-haptics'

export type Haptic = 'light' | 'medium' | 'tick' | 'success'

/** Lets the person feel a short vibration. A device without a motor does nothing. */
export function playHaptic(kind: Haptic): void {
  const done =
    kind === 'tick'
      ? Haptics.selectionAsync()
      : kind === 'success'
        ? Haptics.notificationAsync(Haptics.NotificationFeedbackType.Success)
        : Haptics.impactAsync(
            kind === 'light' ? Haptics.ImpactFeedbackStyle.Light : Haptics.ImpactFeedbackStyle.Medium,
          )
  done.catch(() => undefined)
}
