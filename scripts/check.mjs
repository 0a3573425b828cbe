// npm run check: types, lint and format, the React Compiler, unit tests. The quick round while writing.
import { runChecks } from './checks.mjs'
import { install } from './tools.mjs'

install()
process.exitCode = (await runChecks(['types', 'lint', 'compiler', 'unit'])) ? 0 : 1
