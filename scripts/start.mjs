// npm start: installs and builds what has changed, then runs the app on this computer.
import { buildWeb, freePort, install, say, startHub } from './tools.mjs'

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

const hub = startHub(port)
hub.on('exit', (code) => process.exit(code ?? 1))
