/*
 * Catches an error thrown while its children draw, turns it into a crash record, hands that to
 * `remember` and shows `CrashScreen` in their place. A retry draws the children again but keeps
 * the old record as `previous`, so that an equal crash afterwards is shown as looping.
 */
import { Component, type ReactNode } from 'react'
import { CrashScreen, type CrashScreenProps } from './CrashScreen'
import { type CrashRecord, crashRecord, sameCrash } from './crashRecord'
import { type CrashBuild, rememberCrash } from './lastCrash'

interface Props extends Pick<CrashScreenProps, 'onReport' | 'onHome'> {
  children?: ReactNode
  where?: () => string
  platform?: string
  build?: Partial<CrashBuild>
  remember?: (record: CrashRecord) => unknown
}

interface State {
  hasFailed: boolean
  record: CrashRecord | null
  previous: CrashRecord | null
}

/** An error boundary for a front end without the router. It notices a crash that comes straight back. */
export class CrashBoundary extends Component<Props, State> {
  override state: State = { hasFailed: false, record: null, previous: null }

  /**
   * React calls this before `componentDidCatch`, so for a moment the boundary has failed without a
   * record; `render` then draws nothing, since drawing the children would fail again.
   */
  static getDerivedStateFromError = () => ({ hasFailed: true })

  override componentDidCatch(error: unknown) {
    const { where, platform, build, remember = rememberCrash } = this.props
    const record = crashRecord(error, {
      route: where?.(),
      platform,
      version: build?.version,
      build: build?.id,
    })
    this.setState({ record })
    // The result is not awaited: the crash screen does not wait for the record to be kept.
    remember(record)
  }

  override render() {
    const { hasFailed, record, previous } = this.state
    const { children, onReport, onHome } = this.props
    if (!record) return hasFailed ? null : children
    return (
      <CrashScreen
        record={record}
        looping={sameCrash(previous, record)}
        onRetry={() => this.setState({ hasFailed: false, record: null, previous: record })}
        onReport={onReport}
        onHome={onHome}
      />
    )
  }
}
