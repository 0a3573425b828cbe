// npm start: installs and builds what has changed, then runs the app on this computer.
import { buildWeb, freePort, install, say, startHub } from './tools.mjs'

install()

const built = await buildWeb()
if (built.code !== 0) {
  say(built.output)
  say('The web app could not be built: see the lines above.')
  process.exit(1)
}

const wanted = Number(process.env.PORT || 4173)
const port = await freePort(wanted)
if (port !== wanted) say(`Port ${wanted} is taken: using ${port}. PORT sets another one.`)

const hub = startHub(port)
hub.on('exit', (code) => process.exit(code ?? 1))
