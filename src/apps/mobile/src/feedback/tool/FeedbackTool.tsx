/*
 * Draws the feedback tool over the app and decides which one of its forms is visible. The open,
 * minimized and sent flags come from the shared tool store, while capturing and recording come
 * from the work object made here. That object is handed to the panel, so it outlives the panel
 * whenever this folds or hides. Signed out, nothing is drawn, though the hooks still run.
 */
import { router } from 'expo-router'
import { type ReactNode, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useStore } from 'zustand'
import { useBottomChrome } from '../../controls/frame/bottomChrome'
import { useInsets } from '../../controls/frame/insets'
import { Appear } from '../../controls/motion/Appear'
import { Press } from '../../controls/Press'
import { Txt } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { useSessionStore } from '../../session/sessionStore'
import { useTheme } from '../../theme/useTheme'
import { useFeedbackTool } from '../feedbackTool'
import { floatingLook, ToolPanel } from './ToolPanel'
import { toolWork } from './toolWork'

const TOAST_MS = 6000
const LEVEL = 80

const changeTool = useFeedbackTool.setState

function openSent(): void {
  changeTool({ sent: false })
  router.navigate('/feedback')
}

/** Lies above every screen: a panel for a note with evidence, the pill that it folds into, or the word that it went. */
export function FeedbackTool() {
  const t = useT()
  const isSignedIn = useSessionStore(({ status }) => status === 'signedIn')
  const open = useFeedbackTool((tool) => tool.open)
  const minimized = useFeedbackTool((tool) => tool.minimized)
  const sent = useFeedbackTool((tool) => tool.sent)
  // The initializer runs once per mount; a plain call would make new work on each render and lose
  // a running recording.
  const [work] = useState(() => toolWork())
  const { capturing, recording } = useStore(work.store)

  // What start returns becomes the cleanup on unmount.
  useEffect(() => work.start(), [work])
  // The word that the note went leaves after six seconds. Opening it earlier clears the flag, and
  // the cleanup then stops the timer.
  useEffect(() => {
    if (!sent) return
    const timer = setTimeout(() => changeTool({ sent: false }), TOAST_MS)
    return () => clearTimeout(timer)
  }, [sent])

  if (!isSignedIn) return null
  // An open tool comes before this word, so a new note is not hidden by news of the last one.
  if (sent && !open) {
    return (
      <Pill centred tone="pos" onPress={openSent}>
        {t('fbtool.sent')}
      </Pill>
    )
  }
  // Nothing is drawn while a capture runs, which keeps the tool from covering the screen.
  if (!open || capturing) return null
  // Checked before minimized, so the way to stop a recording shows in either state.
  if (recording) {
    return (
      <Pill tone="neg" name={t('fbtool.stopA11y')} onPress={recording.stop}>
        {t('fbtool.stop')}
      </Pill>
    )
  }
  if (minimized) {
    return (
      <Pill tone="accent" name={t('fbtool.openDraftA11y')} onPress={() => changeTool({ minimized: false })}>
        {t('fbtool.pill')}
      </Pill>
    )
  }
  return (
    <View style={styles.window}>
      <ToolPanel work={work} />
    </View>
  )
}

interface PillProps {
  tone: 'accent' | 'neg' | 'pos'
  centred?: boolean
  name?: string
  onPress: () => void
  children: ReactNode
}

function Pill({ tone, centred, name, onPress, children }: PillProps) {
  const theme = useTheme()
  // The inset counts as at least 12: without one the pill sits 86 above the edge plus the bottom
  // chrome, and with an inset of 34 it sits at 108 plus that.
  const bottom = Math.max(useInsets().bottom, 12) + 74 + useBottomChrome()
  return (
    <View
      aria-live="polite"
      collapsable={false}
      style={[styles.strip, { bottom, alignItems: centred ? 'center' : 'flex-end' }]}
    >
      <Appear>
        <Press
          shrinks
          aria-label={name}
          onPress={onPress}
          style={[styles.pill, floatingLook(theme), { borderColor: theme[tone] }]}
        >
          <Txt font="semibold" size={13.5} color={tone === 'neg' ? 'neg' : 'ink'}>
            {children}
          </Txt>
        </Press>
      </Appear>
    </View>
  )
}

/**
 * With box-none the wide wrappers let touches through to the screen below, while the panel and the
 * pill still take theirs.
 */
const styles = StyleSheet.create({
  window: {
    position: 'absolute',
    inset: 0,
    zIndex: LEVEL,
    alignItems: 'center',
    justifyContent: 'flex-end',
    paddingHorizontal: 10,
    pointerEvents: 'box-none',
  },
  strip: { position: 'absolute', left: 12, right: 12, zIndex: LEVEL, pointerEvents: 'box-none' },
  pill: { minHeight: 44, paddingHorizontal: 18, borderRadius: 22, justifyContent: 'center' },
})
