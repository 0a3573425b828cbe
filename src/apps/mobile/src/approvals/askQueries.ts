import { useMutation, useQuery } from '@tanstack/react-query'
import { queryClient } from '../data/queryClient'
import {
  type Ask,
  type AskAnswer,
  AskAnswerGone,
  AskReviewRequired,
  listOpenAsks,
  sendAskAnswer,
} from './asks'

export const OPEN_ASKS = ['asks', 'open']

/** The person's open asks; `enabled` while somebody is signed in. */
export const useAsks = (enabled: boolean) =>
  useQuery({ queryKey: OPEN_ASKS, queryFn: listOpenAsks, refetchInterval: 15_000, enabled })

/** Reads the open asks now. A read that is under way may have begun before the ask that is looked for. */
export async function rereadAsks(): Promise<Ask[]> {
  await queryClient.refetchQueries({ queryKey: OPEN_ASKS }, { throwOnError: true })
  return queryClient.getQueryData<Ask[]>(OPEN_ASKS) ?? []
}

/** An answer that came too late, or that needs the full review first, is a result and no failure. */
async function answerAsk(verdict: AskAnswer) {
  try {
    await sendAskAnswer(verdict)
    return { alreadyAnswered: false, reviewRequired: false }
  } catch (failure) {
    const alreadyAnswered = failure instanceof AskAnswerGone
    const reviewRequired = failure instanceof AskReviewRequired
    if (alreadyAnswered || reviewRequired) return { alreadyAnswered, reviewRequired }
    throw failure
  }
}

export const useAnswerAsk = () =>
  useMutation({
    mutationFn: answerAsk,
    onSettled: () => void queryClient.invalidateQueries({ queryKey: OPEN_ASKS }),
  })
