import { Component, type ComponentProps, type ReactNode } from 'react'
import { ScreenColumn } from '../controls/frame/ScreenColumn'
import { isMissingPart, RouteErrorBoundary } from '../crash/RouteErrorBoundary'

/** The column of a screen. A screen whose code does not arrive says so in its own place. */
export const ScreenFrame = ({ children, ...column }: ComponentProps<typeof ScreenColumn>) => (
  <ScreenColumn {...column}>
    <PartBoundary>{children}</PartBoundary>
  </ScreenColumn>
)

class PartBoundary extends Component<{ children: ReactNode }, { error: Error | null }> {
  override state: { error: Error | null } = { error: null }

  static getDerivedStateFromError(error: Error) {
    return { error }
  }

  override render() {
    const { error } = this.state
    if (!error) return this.props.children
    // Any other failure belongs to the boundary of the route.
    if (!isMissingPart(error)) throw error
    return <RouteErrorBoundary error={error} retry={async () => this.setState({ error: null })} />
  }
}
