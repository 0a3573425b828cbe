/*
 * Reduces the session and the talk store to a single `ListState` value. The checks run from top to
 * bottom and the first match wins, so their order matters: conversations already held give 'rows'
 * even when a people error is set.
 */
import type { SessionState } from '../../session/sessionStore'
import { talkMayStart } from '../talkMayStart'
import type { TalkState } from '../talkState'

export type ListState =
  'loading' | 'signedOut' | 'noOrganization' | 'refused' | 'failed' | 'alone' | 'empty' | 'rows'

/** What the list of conversations has to show. What is held goes before every failure. */
export function listState(
  session: Pick<SessionState, 'status' | 'mode' | 'orgId'>,
  talk: Pick<
    TalkState,
    'conversations' | 'selfId' | 'people' | 'peopleFailed' | 'peopleError' | 'listSynced'
  >,
): ListState {
  if (session.status === 'loading') return 'loading'
  if (session.status !== 'signedIn') return 'signedOut'
  if (talk.conversations.size > 0) return 'rows'
  if (!talkMayStart(session) || talk.peopleError === 'calls_require_org') return 'noOrganization'
  if (talk.peopleError) return 'refused'
  if (talk.peopleFailed && !talk.people) return 'failed'
  // `every` is true of an empty array too, so a loaded list with nobody in it also gives 'alone'.
  if (talk.people?.every(({ userId }) => userId === talk.selfId)) return 'alone'
  return talk.people && talk.listSynced ? 'empty' : 'loading'
}
