// npm run dev: the app on this computer, straight from its sources. An edit shows in the open page at once, and the
// hub keeps who is signed in and all that they did.
import { lookup } from 'node:dns/promises'
import { setTimeout } from 'node:timers/promises'
import { bin, endWith, freePort, install, MOBILE, runHub, say, start, wantedPort } from './tools.mjs'

const wanted = wantedPort()
await install()

const port = await freePort(8081)
// The bundler listens on the first address of this name only, and on the other one anybody could.
const { address: host, family } = await lookup('localhost')
const address = `http://${family === 6 ? `[${host}]` : host}:${port}`
// It listens on this computer only. The page reaches it through the hub.
const bundler = start(bin('expo'), ['start', '--localhost', '--port', String(port)], {
  cwd: MOBILE,
  // Where CI is set, it would not look out for edits.
  env: { ...process.env, CI: undefined, EXPO_NO_TELEMETRY: '1', EXPO_NO_DEPENDENCY_VALIDATION: '1' },
  stdio: ['ignore', 'inherit', 'inherit'],
})
endWith(bundler)

const answers = () =>
  fetch(`${address}/status`).then(
    ({ ok }) => ok,
    () => false,
  )
while (!(await answers())) await setTimeout(200)
say('The first page takes a minute while the app is bundled.')
await runHub(wanted, { HUB_BUNDLER: address })
