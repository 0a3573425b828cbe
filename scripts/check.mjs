// npm run check: types, lint and format, unit tests. The quick round while writing.
import { runChecks } from './checks.mjs'
import { install } from './tools.mjs'

install()
process.exitCode = (await runChecks(['types', 'lint', 'unit'])) ? 0 : 1
