// npm run check: types, lint and format, circles of folders, the React Compiler, unit tests. The quick round while writing.
import { runChecks } from './checks.mjs'
import { install } from './tools.mjs'

install()
process.exitCode = (await runChecks(['types', 'lint', 'circles', 'compiler', 'unit'])) ? 0 : 1
