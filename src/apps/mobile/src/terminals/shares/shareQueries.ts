/*
 * Connects the share requests to the query cache: two polled queries for the list and one share's
 * audit, and the mutations that create, drive, renew and revoke. Drive and renew go through
 * change, which settles an unanswered request by comparing the share before and after.
 */
import { field, filled, rows } from '@corvane/core/read'
import { UnreadableAnswer } from '@corvane/core/refusal'
import { skipToken, useQuery } from '@tanstack/react-query'
import { checked } from '../../data/once'
import { queryClient } from '../../data/queryClient'
import { useChange } from '../../data/useChange'
import { useScreenPoll } from '../../data/useScreenPoll'
import { type CreateShareInput, shareFetch, shareRequests } from './shareClient'
import { auditEvent, type DriveDecision, isDriven, type SessionShare, sessionShare } from './shares'

export const qkShares = {
  /** The keys of the audits begin with it too, so that they are read again with the shares. */
  all: ['session-shares'],
  audit: (id: string) => ['session-shares', 'audit', id],
}

const everyShare = () => [qkShares.all]

const listShares = () => shareFetch(shareRequests.list()).then(field('shares', rows(sessionShare)))
const listEvents = (id: string) => shareFetch(shareRequests.audit(id)).then(field('events', rows(auditEvent)))

/**
 * An answer without a usable url is thrown as unreadable, so the caller never gets an empty link
 * to show.
 */
async function createShare(input: CreateShareInput): Promise<{ url: string }> {
  const url = await shareFetch(shareRequests.create(input)).then(field('url', filled))
  if (!url) throw new UnreadableAnswer()
  return { url }
}

/** The shares of the account, from all of its machines. */
export const useSessionShares = (enabled: boolean) =>
  useQuery({ queryKey: qkShares.all, queryFn: enabled ? listShares : skipToken, ...useScreenPoll(4000) })

/**
 * A null id skips the query through skipToken; the key is still built, since a query needs one.
 */
export const useShareAudit = (id: string | null) =>
  useQuery({
    queryKey: qkShares.audit(id ?? ''),
    queryFn: id ? () => listEvents(id) : skipToken,
    ...useScreenPoll(5000),
  })

export const useCreateShare = () => useChange(createShare, everyShare)

/** Changes a share. Where no answer came, the list tells whether it was done all the same. */
async function change(
  id: string,
  request: ReturnType<typeof shareRequests.drive>,
  isDone: (now: SessionShare, before?: SessionShare) => boolean,
): Promise<void> {
  const find = (shares?: SessionShare[]) => shares?.find((share) => share.id === id)
  // Has to be read before the request goes out: a poll may replace the cached list meanwhile, and
  // a renewal would then be compared with itself.
  const before = find(queryClient.getQueryData(qkShares.all))
  await checked(
    () => shareFetch(request),
    async () => {
      // Fetched afresh, because the cached list may date from before the request. A share that is
      // no longer listed counts as not done.
      const now = find(await listShares())
      return now !== undefined && isDone(now, before)
    },
  )
}

/**
 * Done means that the request is no longer open and the guest drives exactly if that was approved.
 * With driveState 'active', an approval is confirmed, while a deny or a take-back is not.
 */
export const useShareDrive = () =>
  useChange(
    ({ id, decision }: { id: string; decision: DriveDecision }) =>
      change(
        id,
        shareRequests.drive(id, decision),
        (now) => now.driveState !== 'requested' && isDriven(now) === (decision === 'approve'),
      ),
    everyShare,
  )

/**
 * Only a later end proves a renewal. If the share was not in the cache beforehand there is nothing
 * to compare, and it counts as not done.
 */
export const useRenewShare = () =>
  useChange(
    ({ id, ttlHours }: { id: string; ttlHours?: number }) =>
      change(
        id,
        shareRequests.renew(id, ttlHours),
        (now, before) => before !== undefined && now.expiresAt > before.expiresAt,
      ),
    everyShare,
  )

/**
 * Does not use change, which treats a share missing from the list as not done and so could not
 * confirm a removal.
 */
export const useRevokeShare = () =>
  useChange((id: string) => shareFetch(shareRequests.revoke(id)), everyShare)
