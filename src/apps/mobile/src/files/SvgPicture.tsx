import { Component } from 'react'
import { SvgXml } from 'react-native-svg'
import { BrokenPicture } from './Picture'

const ignore = () => {}

/** Any file may call itself an SVG: one that the renderer chokes on must not take the screen with it. */
export class SvgPicture extends Component<{ xml: string; label: string }, { isBroken: boolean }> {
  override state = { isBroken: false }

  static getDerivedStateFromError() {
    return { isBroken: true }
  }

  override render() {
    const { xml, label } = this.props
    if (this.state.isBroken) return <BrokenPicture />
    return (
      <SvgXml
        xml={xml}
        width="100%"
        height="100%"
        accessible
        aria-label={label}
        onError={ignore}
        fallback={<BrokenPicture />}
      />
    )
  }
}
