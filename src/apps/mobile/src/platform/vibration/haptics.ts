import * as Haptics from 'expo-haptics'

export type Tremble = 'light' | 'medium' | 'tick' | 'success'

/** A short tremble of the device. A device without a motor stays quiet. */
export function tremble(kind: Tremble): void {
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
