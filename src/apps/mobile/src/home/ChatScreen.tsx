/*
 * Connects the open chat to what is drawn: the thread once there are turns, the timeline while
 * there are none, and the composer below either. Typed, tapped and repeated questions go through
 * `send`, which drops them while an answer streams. Spoken ones go through `voice`, which also
 * reads the answer aloud, so stopping has to reach both `voice` and the chat store. Prompts from
 * the route wait until the chat is read and the screen is in front. What belongs to one chat, such
 * as scrolling, reading and notices, is tied to `activeId`.
 */
import { router, useIsFocused } from 'expo-router'
import { useDeferredValue, useEffect, useRef, useState } from 'react'
import { useStore } from 'zustand'
import { useBlade } from '../approvals/useBlade'
import { type ChatImage, retryPlan } from '../chat/attachments'
import { useChatStore } from '../chat/chatStore'
import { LanePicker } from '../chat/LanePicker'
import { buildBokoSystem } from '../chat/persona'
import { DesktopModeBanner } from '../controls/frame/DesktopModeBanner'
import type { DesktopChoice } from '../controls/frame/desktopOffer'
import { draftWith, usePromptParams } from '../controls/frame/promptHandoff'
import { Screen } from '../controls/frame/Screen'
import { useRouteParams } from '../controls/frame/useRouteParams'
import { useToast } from '../controls/sheets/useToast'
import { shortMachine } from '../controls/shortMachine'
import { useAutoSelectNode } from '../data/useAutoSelectNode'
import { defineCopy } from '../languages/defineCopy'
import { useT } from '../languages/useT'
import { onPhoneHush } from '../voice/phoneMute'
import { HomeComposer } from './composer/Composer'
import { Timeline } from './feed/Timeline'
import { OneHeader } from './header/OneHeader'
import { spokenAnswers } from './spokenAnswers'
import { CellGrid } from './turns/dots'
import { Thread, type ThreadHandle } from './turns/Thread'

const useCopy = defineCopy({
  en: { couldNotPlay: 'Could not play the reply. You can read it above.' },
  ru: { couldNotPlay: 'Не удалось озвучить ответ. Его можно прочитать выше.' },
})

/** Below the composer. The screen's frame adds the room for the tab bar's button or the keyboard. */
const COMPOSER_PAD = 10

/**
 * Reads the store at the moment of the call, so a handler does not act on a value from an earlier
 * drawing.
 */
const chatNow = () => useChatStore.getState()

const addToDraft = (text: string) => chatNow().setDraft(draftWith(chatNow().draft, text))

/** The first tab. */
export function ChatScreen() {
  const t = useT()
  const say = useCopy()
  const toast = useToast()
  const activeId = useChatStore((chat) => chat.activeId)
  const streaming = useChatStore((chat) => chat.streaming)
  const isRead = useChatStore((chat) => !chat.loading)
  // Selects a boolean and not the thread, so a streamed word does not draw the whole screen again.
  const hasTurns = useChatStore((chat) => chat.thread.length > 0)
  const { node } = useAutoSelectNode()
  const { gate, total, loading } = useBlade()
  const thread = useRef<ThreadHandle>(null)
  // Held here because the banner moves from the timeline to the thread with the first turn. State
  // inside the banner would be lost in that move.
  const desktopAnswer = useState<DesktopChoice>('unanswered')
  /** The chat whose last question is to be sent again with its pictures. */
  const [needsPictures, setNeedsPictures] = useState<string | null>(null)

  // Passed as a function, so React calls it once and the screen keeps one `voice` for as long as
  // it is mounted.
  const [voice] = useState(spokenAnswers)
  const couldNotPlay = useStore(voice.couldNotPlay)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a reading ends with its chat
  useEffect(() => voice.reset, [voice, activeId])
  useEffect(() => onPhoneHush(voice.giveUp), [voice])

  // While approvals are still loading the count is `null` and not 0, so the prompt does not claim
  // that nothing waits. The machine's name falls back to its id if the name is empty or shortens
  // to nothing.
  const system = buildBokoSystem({
    machine: node && (shortMachine(node.name || node.id) || node.id),
    shells: null,
    verdicts: loading ? null : gate.length,
  })

  // Checks `streaming` in the store, so a second call in the same moment is dropped too. A new
  // question also ends the request for pictures.
  const send = (text: string, pictures?: ChatImage[]) => {
    if (chatNow().streaming) return
    setNeedsPictures(null)
    thread.current?.scrollToEnd()
    void chatNow().send(text, system, pictures)
  }
  // Stops the voice as well, so that the answer cut short here is not read aloud afterwards.
  const stop = () => {
    voice.stop()
    chatNow().stop()
  }
  // Goes by the last question of the person. One without pictures is sent again at once; one with
  // pictures goes back to the draft, since its pictures have to be attached again. With no plan
  // nothing happens.
  const retry = () => {
    const plan = retryPlan(chatNow().thread.findLast(({ who }) => who === 'you'))
    if (plan?.kind === 'send') send(plan.text)
    if (plan?.kind !== 'reattach') return
    addToDraft(plan.text)
    setNeedsPictures(activeId)
  }

  const { q, ask, chat } = useRouteParams('q', 'ask', 'chat')
  // `setParams` changes whichever screen is in front, and before the first drawing the router does not know the tabs.
  const isDrawn = useDeferredValue(true, false)
  const inFront = useIsFocused() && isDrawn
  usePromptParams({
    // A prompt belongs to the chat that was open, which is known once the history is read.
    ...(isRead && inFront && { q, ask }),
    // `send` would drop the text while an answer streams, so it goes into the draft then: `Also`
    // and `How is the build?` become `Also How is the build?`.
    send: (text) => (chatNow().streaming ? addToDraft(text) : send(text)),
    sendVoice: (text) => void voice.send(text, system),
    fill: addToDraft,
    clear: (name) => router.setParams({ [name]: '' }),
  })
  // Emptied after use, so that the same value arriving later is a change again and runs this
  // effect.
  useEffect(() => {
    if (chat && inFront) router.setParams({ chat: '' })
  }, [chat, inFront])

  const banner = <DesktopModeBanner answer={desktopAnswer} onOpen={() => router.push('/desktop')} />
  return (
    <Screen
      kind="tab"
      toast={toast}
      header={<OneHeader working={streaming} waiting={total} />}
      footer={
        <>
          <LanePicker />
          <HomeComposer
            showQuick={false}
            streaming={streaming}
            notice={couldNotPlay ? say.couldNotPlay : needsPictures === activeId ? t('chat.retryImages') : ''}
            bottomPad={COMPOSER_PAD}
            onQuick={send}
            onSendDraft={send}
            onStop={stop}
          />
        </>
      }
    >
      <CellGrid />
      {hasTurns ? (
        <Thread
          key={activeId}
          ref={thread}
          header={banner}
          onChoice={({ prompt }) => send(prompt)}
          onRetry={retry}
        />
      ) : (
        isRead && (
          <Screen.Scroll key={activeId} dismissKeyboard top={14} gap={0}>
            {banner}
            <Timeline onAsk={send} onToast={toast.show} />
          </Screen.Scroll>
        )
      )}
    </Screen>
  )
}
