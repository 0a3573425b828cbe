/*
 * Works with pull requests and with the runner's own reviews, which live under two separate paths
 * of a workspace. Pull request calls go through prCall and review calls through call, so the two
 * groups can fail in different ways. Two small helpers build the addresses, and the lists are read
 * by name from the answer.
 */
import { encoded, encodePath } from '../../http'
import { block } from '../../read'
import type { RunnerRequests } from '../runnerPeers'
import { doorOf } from '../workspaces'
import { listNamed, sentRows, textOrEmpty } from './shapes'

/**
 * `rest` is appended as it is, so callers encode their own values and bring the leading slash or
 * question mark.
 */
const pulls = (id: string, rest = '') => doorOf(id, `/git/pulls${rest}`)
const reviews = (id: string, rest = '') => doorOf(id, `/git/review${rest}`)

/** The pull requests at a workspace's code host, and the reviews that the runner itself makes. */
export function pullDoors({ call, prCall }: RunnerRequests) {
  return {
    gitPulls: (id: string, head?: string) =>
      prCall('GET', pulls(id, head ? encoded`?head=${head}` : ''), {
        read: block({ pulls: sentRows, base: textOrEmpty }),
      }),
    gitCreatePull: (id: string, pull: object) => prCall('POST', pulls(id), { body: pull }),
    gitPullComments: (id: string, pull: number) =>
      prCall('GET', pulls(id, `/${pull}/comments`), listNamed('comments')),
    gitAddPullComment: (id: string, pull: number, comment: object) =>
      prCall('POST', pulls(id, `/${pull}/comments`), { body: comment }),
    // The answer is awaited, so a failure still rejects, but its content is dropped.
    gitSubmitReview: async (id: string, pull: number, review: object) =>
      void (await prCall('POST', pulls(id, `/${pull}/review`), { body: review })),
    startReview: (id: string, request: object) => call('POST', reviews(id), { body: request }),
    listReviews: (id: string) => call('GET', reviews(id), listNamed('reviews')),
    // A review's id is text and is encoded for the path, while a pull request's number goes in
    // directly.
    getReview: (id: string, review: string) => call('GET', reviews(id, `/${encodePath(review)}`)),
    cancelReview: (id: string, review: string) => call('POST', reviews(id, `/${encodePath(review)}/cancel`)),
    reviewSettings: (id: string) => call('GET', reviews(id, '/settings')),
    setReviewSettings: (id: string, settings: object) =>
      call('PUT', reviews(id, '/settings'), { body: settings }),
  }
}
