import { router } from 'expo-router'
import { useRef } from 'react'
import { leaveScreen } from '../../controls/frame/leaveScreen'
import { linkTo } from '../../controls/frame/links'
import { handPrompt } from '../../controls/frame/promptHandoff'
import { ListenOverlay } from './ListenOverlay'

/** Hands what is said to the home chat, which sends it and reads the answer aloud. */
export function ListenOverlayScreen() {
  const isHandedOver = useRef(false)
  return (
    <ListenOverlay
      onSubmit={(text) => {
        isHandedOver.current = true
        handPrompt('voice', text)
        router.replace(linkTo('/(tabs)', { ask: text }))
      }}
      onDismiss={() => {
        // Home has taken the overlay's place already: a step back would leave home.
        if (!isHandedOver.current) leaveScreen()
      }}
    />
  )
}
