import { Component, type ComponentProps, type ReactNode } from 'react'
import { ScreenColumn } from '../controls/frame/ScreenColumn'
import { RouteErrorBoundary } from '../crash/RouteErrorBoundary'
import { usePersonKey } from '../session/personKey'

interface ScreenFrameProps extends ComponentProps<typeof ScreenColumn> {
  /** Outlasts a change of person. Without it a screen starts afresh, without what the one before has typed or attached. */
  keepsState?: boolean
}

/** The column of a screen. A screen that fails says so in its own place, so the way back and a running call stay. */
export function ScreenFrame({ children, keepsState, ...column }: ScreenFrameProps) {
  const person = usePersonKey()
  return (
    <ScreenColumn {...column}>
      <ScreenBoundary key={keepsState ? 0 : person}>{children}</ScreenBoundary>
    </ScreenColumn>
  )
}

/** The error in a record of its own, because code can also throw null. */
type Caught = { caught: { error: Error } | null }

class ScreenBoundary extends Component<{ children: ReactNode }, Caught> {
  override state: Caught = { caught: null }

  static getDerivedStateFromError(error: Error) {
    return { caught: { error } }
  }

  override render() {
    const { caught } = this.state
    if (!caught) return this.props.children
    return <RouteErrorBoundary error={caught.error} retry={async () => this.setState({ caught: null })} />
  }
}
