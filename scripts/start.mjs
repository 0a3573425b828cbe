// npm start: installs and builds what has changed, then runs the app on this computer.
import { randomBytes } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { BUILD, buildWeb, freePort, install, say, startHub } from './tools.mjs'

/**
 * A browser sends a host's cookies to all of its ports, so any other server on 127.0.0.1 would get the session. Under
 * a name that only this checkout knows, none does. It is kept, so that bookmarks and the app's storage last.
 */
function privateName() {
  const file = join(BUILD, 'hub-name')
  const kept = existsSync(file) ? readFileSync(file, 'utf8').trim() : ''
  if (/^corvane-[0-9a-f]{24}\.localhost$/.test(kept)) return kept
  const name = `corvane-${randomBytes(12).toString('hex')}.localhost`
  writeFileSync(file, name, { mode: 0o600 })
  return name
}

const wanted = Number(process.env.PORT || 4173)
if (!Number.isInteger(wanted) || wanted < 0 || wanted > 65_535) {
  say(`PORT is "${process.env.PORT}", which is no port number.`)
  process.exit(1)
}

install()

const built = await buildWeb()
if (built.code !== 0) {
  say(built.output)
  say('The web app could not be built: see the lines above.')
  process.exit(1)
}

const port = await freePort(wanted)
if (port !== wanted) say(`Port ${wanted} is taken: using ${port}. PORT sets another one.`)

const hub = startHub(port, { env: { HUB_NAME: privateName() } })
hub.on('exit', (code) => process.exit(code ?? 1))
