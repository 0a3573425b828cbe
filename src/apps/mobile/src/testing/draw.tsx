import { QueryClientProvider } from '@tanstack/react-query'
import { cleanup, render, renderHook } from '@testing-library/react-native'
import type { ReactElement, ReactNode } from 'react'
import { queryClient } from '../data/queryClient'
import { ThemeProvider } from '../theme/ThemeProvider'

function Providers({ children }: { children: ReactNode }) {
  return (
    <QueryClientProvider client={queryClient}>
      <ThemeProvider>{children}</ThemeProvider>
    </QueryClientProvider>
  )
}

/** Draws a screen or a control with what the app puts around it. */
export const draw = (element: ReactElement) => render(element, { wrapper: Providers })

export const drawHook = <Result, Props>(hook: (props: Props) => Result, initialProps?: Props) =>
  renderHook(hook, { wrapper: Providers, initialProps })

// A failed query is tried again as in the app, but at once. No timer of the cache keeps Jest from ending.
const { queries, mutations } = queryClient.getDefaultOptions()
queryClient.setDefaultOptions({
  queries: { ...queries, retryDelay: 0, gcTime: Infinity },
  mutations: { ...mutations, gcTime: Infinity },
})

afterEach(() => {
  cleanup()
  queryClient.clear()
})
