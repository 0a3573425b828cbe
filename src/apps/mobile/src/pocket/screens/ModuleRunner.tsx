/*
 * Lets one module be edited as text and run in the sandbox against a fixed GET request whose name
 * parameter comes from a field. The answer passes through the same reader as a project's run and
 * is drawn as a short card. Without a host the button is disabled and a run does nothing.
 */
import { POCKET_HOST } from '@corvane/core/pocket/job'
import { type PocketRunResult, readRunResult } from '@corvane/core/pocket/result'
import type { PocketHost } from '@corvane/core/pocket/sandbox/PocketHost'
import { useState } from 'react'
import { Button } from '../../controls/Button'
import { Card } from '../../controls/cards/cardParts'
import { Field } from '../../controls/inputs/Field'
import { Hint } from '../../controls/Txt'
import { Code, Lines } from './parts'

/**
 * The inner backticks and the placeholder are escaped, so that the worker fills in the name and
 * not this screen. The answer's "at" field tells whether the runtime has WebAssembly: "object" if
 * it does, "undefined" if not.
 */
const SAMPLE_MODULE = `export default {
  async fetch(request) {
    const url = new URL(request.url)
    const name = url.searchParams.get('name') ?? 'world'
    console.log('hello from the worker', name)
    return Response.json({
      text: \`Hello, \${name}!\`,
      at: typeof WebAssembly,
    })
  },
}
`

/** Runs one module text in the sandbox, for a developer. */
export function ModuleRunner({ host }: { host: PocketHost | null }) {
  // The edited text lives in this state alone and goes back to the sample when the component is
  // mounted anew.
  const [code, setCode] = useState(SAMPLE_MODULE)
  const [name, setName] = useState('Quill')
  const [running, setRunning] = useState(false)
  const [result, setResult] = useState<PocketRunResult | null>(null)

  const run = async () => {
    if (!host) return
    // The name is encoded so that it stays one parameter: "a&b" is sent as "a%26b" and does not
    // begin a second one.
    const request = { method: 'GET', url: `${POCKET_HOST}/hello?name=${encodeURIComponent(name)}` }
    setRunning(true)
    // The former result stays on the screen until this one has arrived and been read.
    setResult(
      readRunResult(
        await host.runCode(code, { baseSha: 'device', patch: '', entry: 'src/index.ts', request }),
      ),
    )
    setRunning(false)
  }

  return (
    <>
      <Hint>Worker module (edits live in the app, not in the WebView)</Hint>
      <Field code multiline minHeight={150} name="Worker module" value={code} onChangeText={setCode} />
      <Field name="Name" value={name} onChangeText={setName} />
      <Button
        variant="primary"
        label={running ? 'Running…' : 'Run'}
        disabled={!host || running}
        onPress={run}
        style={{ alignSelf: 'stretch' }}
      />
      {result && <ResultCard result={result} />}
    </>
  )
}

/**
 * A response takes precedence: the error is drawn only when there is none. Logs and the closing
 * line with the time appear in both cases.
 */
function ResultCard({
  result: { response, error, logs, placement, parity, ms },
}: {
  result: PocketRunResult
}) {
  return (
    <Card>
      {response && <Code selectable>{`${response.status} ${response.body}`}</Code>}
      {!response && error && <Code selectable color="neg">{`${error.kind}: ${error.message}`}</Code>}
      {logs.length > 0 && <Lines lines={logs.map(({ level, message }) => `${level} ${message}`)} />}
      <Code color="ink3">{`${placement} · ${parity} · ${ms} ms`}</Code>
    </Card>
  )
}
