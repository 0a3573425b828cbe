// npm run check: types, lint and format, circles of folders, the React Compiler, unit tests. The quick round while
// writing; `npm run check -- src/apps/mobile/src/todo` runs only the tests below that path.
import { runChecks } from './checks.mjs'
import { install } from './tools.mjs'

await install()
const checks = ['types', 'lint', 'circles', 'compiler', 'unit']
process.exitCode = (await runChecks(checks, process.argv.slice(2))) ? 0 : 1
