/*
 * Keeps the unsent pictures outside the component, by person, and fills them from the photo
 * library. `attach` opens the picker for the places still free, and `take` sorts the result into
 * pictures and problems.
 */
import { assetToImage, type ChatImage, type ImageProblem, MAX_IMAGES } from '../../chat/attachments'
import type { StringKey } from '../../languages/useT'
import { type PickedMedia, pickMedia } from '../../platform/media/pickers'
import { personKeyNow, usePersonKey } from '../../session/personKey'
import { unsent } from '../../session/unsent'

const PROBLEMS: Record<ImageProblem, StringKey> = {
  image_type: 'chat.imageType',
  image_too_big: 'chat.imageTooBig',
  image_unreadable: 'chat.imageUnreadable',
}

const NONE: ChatImage[] = []

const { useValue: usePictures, change } = unsent(NONE)

/** The pictures that wait in the composer. `onProblem` is told why one was not taken. */
export function useAttachments(onProblem: (text: StringKey) => void) {
  const person = usePersonKey()
  const pictures = usePictures()

  const take = (picked: PickedMedia[]) => {
    // The picker can stay open while someone else signs in. What was picked then belongs to nobody
    // present and is dropped.
    if (person !== personKeyNow()) return
    const results = picked.map(assetToImage)
    const accepted = results.filter((result) => typeof result !== 'string')
    const problem = results.findLast((result) => typeof result === 'string')
    // Cut to the maximum again, because the list may have grown since the limit was worked out: 3
    // waiting and 2 new leave 4.
    change((old) => [...old, ...accepted].slice(0, MAX_IMAGES))
    if (problem) onProblem(PROBLEMS[problem])
  }
  const attach = () => {
    const limit = MAX_IMAGES - pictures.length
    if (limit <= 0) return onProblem('chat.imageLimit')
    pickMedia({ from: 'library', limit, quality: 0.5, base64: true }).then(take, () =>
      onProblem('chat.imageUnreadable'),
    )
  }
  return {
    pictures,
    attach,
    // Compares the object and not its address, so of two copies of one photo only the tapped one
    // goes.
    remove: (picture: ChatImage) => change((old) => old.filter((one) => one !== picture)),
    clear: () => change(() => NONE),
  }
}
