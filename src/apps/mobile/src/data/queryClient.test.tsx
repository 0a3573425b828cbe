/*
 * Checks the retry rule and then the emptying of the shared cache, with a small screen that
 * follows one query. The query function hands its resolvers to the tests, so each test decides
 * when a question is answered and in which order.
 */
import { Refusal } from '@corvane/core/refusal'
import { QueryClientProvider, useQuery } from '@tanstack/react-query'
import { act, render, screen, waitFor } from '@testing-library/react-native'
import { Text } from 'react-native'
import { emptyQueryCache, queryClient, retryRelay } from './queryClient'

// The columns are the error, the failures before it and whether to ask again. A 503 is final only
// with the code `node_offline`; without it, 0 < 1 allows one more try and 1 < 1 does not.
test.each([
  ['a machine that is off the air', new Refusal('no', { code: 'node_offline', status: 503 }), 0, false],
  ['a refusal, whatever its code', new Refusal('no', { code: 'no_such_run', status: 404 }), 0, false],
  ['a lost session', new Refusal('no', { status: 401 }), 0, false],
  ['a service in trouble', new Refusal('no', { status: 503 }), 0, true],
  ['a service in trouble, again', new Refusal('no', { status: 503 }), 1, false],
  ['a network failure', new TypeError('Network request failed'), 0, true],
  ['a thrown text', 'broken', 0, true],
])('asks again or not after %s', (_, error, failures, again) => {
  expect(retryRelay(failures, error)).toBe(again)
})

let answers: ((name: string) => void)[] = []
const ask = () => new Promise<string>((answer) => answers.push(answer))

function Name() {
  const { data } = useQuery({ queryKey: ['name'], queryFn: ask })
  return <Text>{data ?? 'nobody'}</Text>
}

describe('emptying the cache', () => {
  /** Answers one of the questions asked so far, once it has been asked. */
  const answer = async (index: number, name: string) => {
    // A question asked again starts only after the redraw; without this wait, `?.` would silently
    // swallow the name.
    await waitFor(() => expect(answers.length).toBeGreaterThan(index))
    answers[index]?.(name)
  }

  beforeEach(async () => {
    answers = []
    render(
      <QueryClientProvider client={queryClient}>
        <Name />
      </QueryClientProvider>,
    )
    await answer(0, 'Ada')
    await screen.findByText('Ada')
  })
  afterEach(() => {
    screen.unmount()
    // The client outlives each test, so its data would otherwise reach the next one.
    queryClient.clear()
  })

  test('takes the old answer off a shown screen, which asks again', async () => {
    emptyQueryCache()
    expect(queryClient.getQueryData(['name'])).toBeUndefined()
    await screen.findByText('nobody')
    await answer(1, 'Grace')
    await screen.findByText('Grace')
    expect(answers).toHaveLength(2)

    // The screen still follows the cache.
    act(() => void queryClient.invalidateQueries({ queryKey: ['name'] }))
    await answer(2, 'Edith')
    await screen.findByText('Edith')
  })

  test('drops the late answer to an earlier question', async () => {
    act(() => void queryClient.invalidateQueries({ queryKey: ['name'] }))
    // Question 1 is still open here. The reset abandons it, and the refetch that follows becomes
    // question 2.
    emptyQueryCache()
    await answer(1, 'late')
    await answer(2, 'Grace')
    const seen = [screen.getByText(/./).props.children]
    await waitFor(() => {
      // Gathers the text at every look, so that a passing 'late' is caught too.
      seen.push(screen.getByText(/./).props.children)
      expect(seen.at(-1)).toBe('Grace')
    })
    expect(seen).not.toContain('late')
  })

  test('forgets what no screen shows', () => {
    queryClient.setQueryData(['elsewhere'], 'old')
    emptyQueryCache()
    expect(queryClient.getQueryCache().find({ queryKey: ['elsewhere'] })).toBeUndefined()
  })
})
