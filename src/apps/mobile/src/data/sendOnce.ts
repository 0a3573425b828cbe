import { getLang, t } from '../languages/useT'
import { withDeadline } from '../service/deadline'
import { mayHaveArrived, Said } from '../service/failure'

interface InDoubt<Item> {
  words: string
  isIt(item: Item): boolean
}

/**
 * Sends what must not arrive twice. Where no answer came, the list tells whether it has arrived all the same: at once,
 * and again before the same words go out anew. As long as the list cannot be read either, nothing is sent and the
 * failure says why.
 *
 *     const send = sendOnce(() => client.mine())
 *     const note = await send(words, (one) => one.request === words, () => client.create(words))
 */
export function sendOnce<Item>(list: () => Promise<readonly Item[]>) {
  let doubt: InDoubt<Item> | null = null

  async function find({ isIt }: InDoubt<Item>): Promise<Item | undefined> {
    const listed = await withDeadline(list).catch((cause) => {
      throw Object.assign(new Said(t('send.inDoubt', getLang())), { cause })
    })
    return listed.find(isIt)
  }

  return async <Answer>(
    words: string,
    isIt: (item: Item) => boolean,
    request: () => Promise<Answer>,
  ): Promise<Item | Answer> => {
    if (doubt?.words !== words) doubt = null
    const earlier = doubt && (await find(doubt))
    const sent =
      earlier ??
      (await request().catch(async (failure) => {
        if (!mayHaveArrived(failure)) throw failure
        doubt ??= { words, isIt }
        const arrived = await find(doubt)
        if (!arrived) throw failure
        return arrived
      }))
    doubt = null
    return sent
  }
}
