// npm run bench: prints the app's speed as a table. `npm run bench -- NAME` runs bench/measures/NAME.mjs alone.
import { buildWeb, install, say, start } from './tools.mjs'

await install()
const built = await buildWeb()
if (built.code !== 0) {
  say(built.output)
  process.exit(1)
}
const args = ['--import', 'tsx', 'scripts/bench/run.mjs', ...process.argv.slice(2)]
start(process.execPath, args, { stdio: 'inherit' }).on('exit', (code) => process.exit(code ?? 1))
