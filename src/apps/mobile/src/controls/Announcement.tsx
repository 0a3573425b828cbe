import { markdownToPlain } from '@corvane/core/markdown/plain'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Txt } from './Txt'

/** The first words of a long answer are enough to know that it is there. */
const ANSWER_CHARS = 2000

/** The announcement of an answer that is written in Markdown. */
export const spokenAnswer = (markdown: string): string => markdownToPlain(markdown.slice(0, ANSWER_CHARS))

/** Long enough for a screen reader to take the text up. */
const LASTS_MS = 5000

/**
 * Has a screen reader say the newest finished text of a screen, such as an answer. What stood there when this was first
 * drawn is not read out, so draw it only once the screen knows its texts. The text then goes again: who reads on
 * through the screen would meet it twice.
 */
export function Announcement({ text }: { text: string }) {
  const [news, setNews] = useState({ text, isOver: true })
  if (news.text !== text) setNews({ text, isOver: false })
  useEffect(() => {
    if (news.isOver) return
    const end = setTimeout(() => setNews({ ...news, isOver: true }), LASTS_MS)
    return () => clearTimeout(end)
  }, [news])
  return (
    <View style={styles.unseen}>
      <Txt aria-live="polite" numberOfLines={1}>
        {news.isOver ? '' : news.text}
      </Txt>
    </View>
  )
}

// Without any size it would not be spoken.
const styles = StyleSheet.create({
  unseen: { position: 'absolute', width: 1, height: 1, overflow: 'hidden', pointerEvents: 'none' },
})
