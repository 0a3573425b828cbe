import { type ReactNode, useState } from 'react'
import { shallow } from 'zustand/shallow'
import { createFixtureAdapter } from '../demo/demoAdapter'
import { type AppAdapterOptions, createAppAdapter } from './appAdapter'
import { DEMO_PORT_KEY, setDataPort } from './currentPort'
// Gives the clients of the machines their transport.
import '../relay'

interface PortInputs extends Omit<AppAdapterOptions, 'edgeBaseUrl'> {
  /** The origin of the service. */
  appBaseUrl: string
  signedIn: boolean
  /** A new one brings a new port to the same data. */
  token: string | null
  preferCloud?: boolean
}

/**
 * Keeps the data port in step with the session: the service's while somebody is signed in, else the demo's.
 * The port is in place before the children render for a change, so their first requests already go to it.
 */
export function DataPortProvider({ children, ...inputs }: PortInputs & { children: ReactNode }) {
  const [install] = useState(makeInstaller)
  install(inputs)
  return children
}

/** A render may be repeated or thrown away, so only inputs that differ from the last ones count. */
function makeInstaller() {
  let last: PortInputs | null = null
  return (inputs: PortInputs) => {
    if (shallow(last, inputs)) return
    last = inputs
    installPort(inputs)
  }
}

function installPort({ appBaseUrl, signedIn, preferCloud, getSession, getAnthropicKey, fetch }: PortInputs) {
  if (preferCloud && appBaseUrl && signedIn) {
    const port = createAppAdapter({ edgeBaseUrl: appBaseUrl, getSession, getAnthropicKey, fetch })
    setDataPort(port, `cloud:${appBaseUrl}`)
  } else {
    setDataPort(createFixtureAdapter(), DEMO_PORT_KEY)
  }
}
