/*
 * Shows the sandbox's own state next to two ways of using it, running a module and browsing a
 * cloned repository. The runtime component reports its host, or null, and the other parts work
 * through that one value. The repository part keeps the clone's result and a growing set of paths
 * on disk, so that opening a file can update the marks without cloning again.
 */
import type { CloneProgress, PocketHost } from '@corvane/core/pocket/sandbox/PocketHost'
import type { PocketRepo } from '@corvane/core/pocket/sandbox/protocol'
import { useState, useSyncExternalStore } from 'react'
import { Card, Note } from '../../controls/cards/cardParts'
import { Screen } from '../../controls/frame/Screen'
import { Press } from '../../controls/Press'
import { Hint } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { sayFailure } from '../../service/failure'
import { PocketRuntime, pocketSupported } from '../PocketRuntime'
import type { CloneSource } from '../project'
import { CloneForm } from './CloneForm'
import { ModuleRunner } from './ModuleRunner'
import { Code, Lines } from './parts'

const NO_SANDBOX = 'The sandbox runs only on Android for now.'

/**
 * Counts 1024 bytes to a kilobyte and keeps one decimal, so 1536 becomes "1.5 KB".
 */
const kilobytes = (bytes: number) => `${(bytes / 1024).toFixed(1)} KB`

/** The sandbox by itself, for a developer. No screen links here. */
export function PocketHostScreen() {
  const [host, setHost] = useState<PocketHost | null>(null)
  return (
    <Screen title="Pocket host" subtitle="Runtime page and bridge">
      <PocketRuntime onHost={setHost} />
      <Screen.Scroll>
        {!pocketSupported && <Note>{NO_SANDBOX}</Note>}
        {host && <StateCard host={host} />}
        <ModuleRunner host={host} />
        <Repository host={host} />
      </Screen.Scroll>
    </Screen>
  )
}

function StateCard({ host }: { host: PocketHost }) {
  // The subscribe function is passed without its host, so it must not depend on being called as a
  // method. The snapshot has to stay the same object until something changes, or React would keep
  // drawing anew.
  const { ready, restarts, caps, blocked } = useSyncExternalStore(host.subscribe, () => host.snapshot)
  return (
    <Card>
      <Code color="ink">{`${ready ? 'ready' : 'starting…'}  restarts: ${restarts}`}</Code>
      {caps && (
        <Code color="ink3">
          {`origin ${caps.origin}\nIndexedDB ${caps.indexedDB}  WebAssembly ${caps.wasm}  Worker ${caps.worker}`}
        </Code>
      )}
      {blocked.map((reason) => (
        <Code key={reason} role="alert" color="neg">
          {reason}
        </Code>
      ))}
    </Card>
  )
}

function Repository({ host }: { host: PocketHost | null }) {
  const t = useT()
  const [repo, setRepo] = useState<PocketRepo | null>(null)
  // Starts as the clone's checkout and grows with every file opened; it is separate from the
  // repository so that the clone's own result is never altered.
  const [onDisk, setOnDisk] = useState<ReadonlySet<string>>(new Set())
  const [file, setFile] = useState<{ path: string; text: string; fetched: boolean } | null>(null)
  const [error, setError] = useState<string | null>(null)

  const clone = async ({ url, entry }: CloneSource, progress: CloneProgress) => {
    // The earlier repository and file go before the clone starts, so that a failure does not leave
    // them standing under its message.
    setError(null)
    setRepo(null)
    setFile(null)
    // Failures become a message here, which keeps the promise to the form that this function does
    // not reject. With no host the whole chain is skipped.
    await host?.clone(url, entry, progress).then(
      (cloned) => {
        setRepo(cloned)
        setOnDisk(new Set(cloned.checkout))
      },
      (failure) => setError(sayFailure(failure, t, 'pocket.cloneFailed', 'pocket host clone')),
    )
  }

  // A file that cannot be opened leaves the last opened one on the screen and adds only the
  // message.
  const open = (path: string) =>
    host?.open(path).then(
      (opened) => {
        setFile({ path, ...opened })
        // A new set is made because React compares by identity and would not redraw for a changed
        // old one. It builds on the latest set, so two files opened at nearly the same time are
        // both kept.
        setOnDisk((before) => new Set(before).add(path))
      },
      (failure) => setError(sayFailure(failure, t, 'pocket.openFailed', 'pocket host open')),
    )

  return (
    <>
      <Hint style={{ marginTop: 10 }}>Repository (depth 1, only the entry import graph on disk)</Hint>
      <CloneForm label="Clone" variant="primary" clone={host && clone} />
      {error && (
        <Hint role="alert" color="neg">
          {error}
        </Hint>
      )}
      {repo && <RepoCard repo={repo} onDisk={onDisk} onOpen={open} />}
      {file && (
        <Card>
          <Code color="ink">{`${file.path}${file.fetched ? '  (checked out on open)' : '  (was on disk)'}`}</Code>
          <Code numberOfLines={12}>{file.text}</Code>
        </Card>
      )}
    </>
  )
}

interface RepoCardProps {
  repo: PocketRepo
  onDisk: ReadonlySet<string>
  onOpen(path: string): void
}

/**
 * The file count follows the set and rises as files are opened, whereas the sizes and the time
 * remain those of the clone. The commit is cut to seven characters, so "abcdef0123" reads
 * "abcdef0".
 */
function RepoCard({ repo: { oid, stats, tree, unresolved = [] }, onDisk, onOpen }: RepoCardProps) {
  const summary = [
    oid.slice(0, 7),
    `${onDisk.size} of ${stats.files} files on disk`,
    `${kilobytes(stats.bytes)} checked out`,
    `pack ${kilobytes(stats.packBytes)}`,
    `${stats.ms} ms`,
  ]
  // Every path in the tree can be pressed, on disk or not; those not yet on disk are drawn faint
  // with an open circle.
  const drawPath = (path: string) => (
    <Press onPress={() => onOpen(path)} style={{ paddingVertical: 6, opacity: onDisk.has(path) ? 1 : 0.45 }}>
      <Code color="ink">{`${onDisk.has(path) ? '● ' : '○ '}${path}`}</Code>
    </Press>
  )
  return (
    <Card>
      <Code color="ink">{summary.join(' · ')}</Code>
      {unresolved.length > 0 && (
        <Lines lines={unresolved.map((one) => `unresolved ${one.import} in ${one.importer || 'entry'}`)} />
      )}
      <Lines lines={tree} draw={drawPath} />
    </Card>
  )
}
