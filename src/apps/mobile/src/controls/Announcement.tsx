import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Txt } from './Txt'

/**
 * Has a screen reader say the newest finished text of a screen, such as an answer. What stood there when this was first
 * drawn is not read out, so draw it only once the screen knows its texts.
 */
export function Announcement({ text }: { text: string }) {
  const [known] = useState(text)
  return (
    <View style={styles.unseen}>
      <Txt aria-live="polite" numberOfLines={1}>
        {text === known ? '' : text}
      </Txt>
    </View>
  )
}

// Without any size it would not be spoken.
const styles = StyleSheet.create({
  unseen: { position: 'absolute', width: 1, height: 1, overflow: 'hidden', pointerEvents: 'none' },
})
