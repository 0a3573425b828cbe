import { View } from 'react-native'
import { Hint } from '../controls/Txt'

/** What went wrong; nothing while the text is empty. */
export function ErrorLine({ text }: { text: string }) {
  return text ? (
    <Hint role="alert" color="warn">
      {text}
    </Hint>
  ) : null
}

/** A status line. It is there even while empty: a screen reader announces only changes of what is already there. */
export function StatusLine({ text }: { text: string }) {
  return (
    <View aria-live="polite" collapsable={false} style={{ minHeight: 20 }}>
      <Hint color="ink1">{text}</Hint>
    </View>
  )
}
