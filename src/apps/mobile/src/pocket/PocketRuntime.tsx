import { PocketHost } from '@corvane/core/pocket/sandbox/PocketHost'
import { parseFromPage } from '@corvane/core/pocket/sandbox/protocol'
import { useEffect, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { SandboxView } from '../platform/sandbox/SandboxView'
import type { SandboxHandle } from '../platform/sandbox/types'
import { logFailure } from '../service/failure'
import { createGitFetch } from './gitFetch'

export interface PocketControls {
  crashForTest(): void
}

export const pocketSupported = SandboxView !== null

/** The host where there is no sandbox, as on the web. */
export const createWebPocket = (): PocketHost | null => null

interface PocketRuntimeProps {
  /** Keep this function the same between renders: a new one restarts the sandbox. */
  onHost(host: PocketHost | null, controls: PocketControls | null): void
}

/** Keeps the sandbox page alive, out of sight, for as long as it is drawn, and hands its host to the screen. */
export function PocketRuntime({ onHost }: PocketRuntimeProps) {
  const view = useRef<SandboxHandle>(null)
  const current = useRef<PocketHost | null>(null)
  // The page says "ready" once a load, which may be before the host is made.
  const readyText = useRef<string | null>(null)

  useEffect(() => {
    if (!pocketSupported) return void onHost(createWebPocket(), null)
    const host = new PocketHost((text) => view.current?.postMessage(text), createGitFetch())
    current.current = host
    if (readyText.current !== null) host.receive(readyText.current)
    onHost(host, { crashForTest: () => view.current?.crashForTest() })
    return () => {
      current.current = null
      host.drop()
      onHost(null, null)
    }
  }, [onHost])

  if (!SandboxView) return null
  return (
    <View aria-hidden collapsable={false} style={styles.hidden}>
      <SandboxView
        ref={view}
        onPageMessage={(data) => {
          if (parseFromPage(data)?.type === 'ready') readyText.current = data
          current.current?.receive(data)
        }}
        onRestart={() => {
          readyText.current = null
          current.current?.crashed()
        }}
        onFailure={(failure) => logFailure('pocket page', failure)}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  hidden: {
    position: 'absolute',
    left: -10,
    top: -10,
    width: 1,
    height: 1,
    opacity: 0,
    pointerEvents: 'none',
  },
})
