import { router } from 'expo-router'
import { links } from '../controls/frame/links'
import { useTalk } from './talkStore'

/** Opens it in the store first, so that its messages are on their way while the screen comes in. */
export function showConversation(id: string): void {
  useTalk.getState().openConversation(id)
  // Not `push`: the second tap of a double tap would open it twice.
  router.navigate(links.talk(id))
}
