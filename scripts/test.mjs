// npm test: everything that must hold, from the types to what a person does in a real browser.
import { runChecks } from './checks.mjs'
import { install } from './tools.mjs'

await install()
process.exitCode = (await runChecks()) ? 0 : 1
