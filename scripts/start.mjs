// npm start: installs and builds what has changed, then runs the app on this computer.
import { buildWeb, install, runHub, say, wantedPort } from './tools.mjs'

const port = wantedPort()
await install()

const built = await buildWeb()
if (built.code !== 0) {
  say(built.output)
  say('The web app could not be built: see the lines above.')
  process.exit(1)
}

await runHub(port)
