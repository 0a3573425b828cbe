/*
 * Turns a talk notice into one string. The kind picks the branch, and for 'declined', 'ended' and
 * 'error' the reason is then looked up in that kind's own table of translation keys. A reason that
 * its table lacks gives undefined, which the branch replaces with its fallback.
 */
import type { StringKey, Translate } from '../languages/useT'
import type { TalkNotice } from './talkState'

/**
 * 'busy' gives 'talk.notice.busy'; a reason not listed here falls back to 'talk.notice.declined'.
 */
const DECLINED = new Map<string, StringKey>([
  ['busy', 'talk.notice.busy'],
  ['later', 'talk.notice.later'],
])

const ENDED = new Map<string, StringKey>([
  ['no-answer', 'talk.notice.noAnswer'],
  ['limit', 'talk.notice.limit'],
])

/**
 * Several codes may share one key: both room codes at the end give the same text as the
 * 'roomClosed' kind.
 */
const ERRORS = new Map<string, StringKey>([
  ['calls_unconfigured', 'talk.err.unconfigured'],
  ['call_hub_unconfigured', 'talk.err.unconfigured'],
  ['calls_require_org', 'talk.err.requireOrg'],
  ['not_a_teammate', 'talk.err.notTeammate'],
  ['blocked', 'talk.err.blocked'],
  ['cannot_call_yourself', 'talk.err.yourself'],
  ['call_not_ringing', 'talk.err.notRinging'],
  ['provider_rejected', 'talk.err.providerRejected'],
  ['provider_unreachable', 'talk.err.providerUnreachable'],
  // This one is the app's own: the hub has said nothing.
  ['no_answer', 'talk.err.noAnswer'],
  ['room_gone', 'talk.notice.roomClosed'],
  ['room_closed_to_guests', 'talk.notice.roomClosed'],
])

/** A notice in the person's words. An error that has none is shown as its code. */
export function noticeText(notice: TalkNotice, t: Translate): string {
  switch (notice.kind) {
    case 'declined':
      return t(DECLINED.get(notice.reason) ?? 'talk.notice.declined')
    case 'ended':
      return t(ENDED.get(notice.reason) ?? 'talk.notice.ended')
    case 'roomClosed':
      return t('talk.notice.roomClosed')
    case 'unreachable':
      return t('talk.notice.unreachable')
    case 'error': {
      const key = ERRORS.get(notice.reason)
      return key ? t(key) : notice.reason
    }
    default:
      // A kind without a case above gives an empty text and does not throw.
      return ''
  }
}
