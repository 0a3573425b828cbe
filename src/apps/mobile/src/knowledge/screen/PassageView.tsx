/*
 * Reads one passage and draws it as a card between the paler texts before and after it. The state
 * is null while reading, 'gone' when there is nothing to show, and otherwise the passage.
 * Scrolling waits for the card's layout event, since its position depends on the height of the
 * text above.
 */
import { useEffect, useRef, useState } from 'react'
import { type LayoutChangeEvent, type ScrollView, StyleSheet, View } from 'react-native'
import { Card } from '../../controls/cards/cardParts'
import { leaveScreen } from '../../controls/frame/leaveScreen'
import { Screen } from '../../controls/frame/Screen'
import { Hint, Txt } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import type { KnowledgePassage } from '../records'
import { passage } from '../search'

/** How much of the passage before stays in view, in points. */
const LEAD_IN = 100

/**
 * The text is empty at either end of a document, and then nothing is drawn.
 */
const Neighbour = ({ text }: { text: string }) =>
  text ? (
    <Txt selectable line={21} color="ink3" style={styles.neighbour}>
      {text}
    </Txt>
  ) : null

/** One passage between its neighbours. Give it a `key` of both values, so that another starts afresh. */
export function PassageView({ docId, ord }: { docId: string; ord: number }) {
  const t = useT()
  const [found, setFound] = useState<KnowledgePassage | 'gone' | null>(null)
  // Without a fresh `key`, the former passage would stay on screen until this read is done.
  useEffect(() => void passage(docId, ord).then((read) => setFound(read ?? 'gone')), [docId, ord])
  const shown = found === 'gone' ? null : found
  const scroll = useRef<ScrollView>(null)
  // A card at 340 scrolls to 240, and one at 60 stays at 0. It runs again whenever the card's
  // layout changes.
  const bringIntoView = ({ nativeEvent }: LayoutChangeEvent) =>
    scroll.current?.scrollTo({ y: Math.max(0, nativeEvent.layout.y - LEAD_IN), animated: false })
  return (
    <Screen
      title={shown?.title ?? t('knowledge.passage')}
      subtitle={shown?.label}
      onBack={() => leaveScreen('/knowledge')}
    >
      <Screen.Scroll ref={scroll} gap={16} bottom={16}>
        {found === 'gone' && <Hint>{t('knowledge.passageGone')}</Hint>}
        {shown && (
          <>
            <Neighbour text={shown.before} />
            <View onLayout={bringIntoView}>
              <Card accent>
                <Txt selectable size={15.5} line={24}>
                  {shown.text}
                </Txt>
              </Card>
            </View>
            <Neighbour text={shown.after} />
          </>
        )}
      </Screen.Scroll>
    </Screen>
  )
}

const styles = StyleSheet.create({ neighbour: { paddingHorizontal: 17 } })
