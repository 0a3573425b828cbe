import { cpSync, existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs'
import { join, relative } from 'node:path'
import { manifestFaults } from './checks/manifest.mjs'
import { unusedTwins } from './checks/twins.mjs'
import {
  BUILD,
  bin,
  buildWeb,
  findChromium,
  freePort,
  packageFiles,
  ROOT,
  run,
  say,
  showWaiting,
  ToDo,
} from './tools.mjs'

const MOBILE = join(ROOT, 'src/apps/mobile')
const WORKSPACES = [
  'src/packages/core',
  'src/packages/mascot',
  'src/apps/hub',
  'src/apps/mobile',
  'src/apps/mobile/journeys',
]
/** The one that comes with the oldest Node.js that package.json allows. */
const OLDEST_NPM = '10.8.2'
const QUIET = { CI: '1', EXPO_NO_TELEMETRY: '1' }
const logOf = (name) => join(BUILD, 'logs', `${name}.log`)

/** A step that either holds or does not. */
const whole = ({ code, output }) => (code === 0 ? { passed: 1, failed: 0 } : { passed: 0, failed: 1, output })

/** A step that holds when it names no fault. */
const faultless = (faults) => whole({ code: faults.length, output: faults.join('\n') })

/** What a test tool reports; one that did not get as far as a report has failed as a whole. */
function countsOf(report, done, count) {
  if (!existsSync(report)) return whole({ ...done, code: done.code || 1 })
  return count(JSON.parse(readFileSync(report, 'utf8')), done)
}

function jestCounts(result, { code, output }) {
  // A suite that does not even load has no failed test of its own.
  const failed = result.numFailedTests + result.numRuntimeErrorTestSuites
  return {
    passed: result.numPassedTests,
    failed: code === 0 ? failed : Math.max(failed, 1),
    output: failed || code ? output : '',
  }
}

function journeyCounts({ stats }, { code, output }) {
  const passed = stats.expected + stats.flaky
  return {
    passed,
    failed: code === 0 ? stats.unexpected : Math.max(stats.unexpected, 1),
    output: code ? output : '',
  }
}

async function runJest(name, options = [], env = {}) {
  const report = join(BUILD, `${name}.json`)
  rmSync(report, { force: true })
  // The tests wait for what happens, never for a time: on a busy machine that takes longer, not for ever.
  const args = [...options, '--json', `--outputFile=${report}`, '--silent', '--testTimeout=60000']
  const done = await run(bin('jest'), args, { log: logOf(name), env: { ...QUIET, ...env } })
  return countsOf(report, done, jestCounts)
}

/** Versions of npm differ in which lock files they take, and only the newest forgives a package that is missing. */
async function oldestNpmTakesLock() {
  const copy = join(BUILD, 'lock')
  rmSync(copy, { recursive: true, force: true })
  for (const path of packageFiles()) cpSync(path, join(copy, relative(ROOT, path)))
  const args = ['-y', `npm@${OLDEST_NPM}`, 'ci', '--dry-run', '--include=dev', '--no-audit']
  return whole(await run('npx', args, { cwd: copy, log: logOf('lock') }))
}

const runScript = async (name) =>
  whole(await run(process.execPath, [join(ROOT, `scripts/checks/${name}.mjs`)], { log: logOf(name) }))

/** Each check answers { passed, failed, output }. Those that run tests take the paths to keep to. */
const CHECKS = {
  // It asks the registry, which a person's own run should not depend on.
  ...(process.env.CI && { lock: oldestNpmTakesLock }),
  types: async () => {
    const done = await Promise.all(
      WORKSPACES.map((workspace) =>
        run(bin('tsc'), ['-p', workspace], { log: logOf(`types-${workspace.split('/').pop()}`) }),
      ),
    )
    return done.map(whole).reduce((sum, one) => ({
      passed: sum.passed + one.passed,
      failed: sum.failed + one.failed,
      output: (sum.output ?? '') + (one.output ?? ''),
    }))
  },
  lint: async () => whole(await run(bin('biome'), ['ci', '--colors=off'], { log: logOf('lint') })),
  circles: () => runScript('circles'),
  compiler: () => runScript('compiler'),
  entries: () => runScript('entries'),
  start: () => runScript('start'),
  unit: (paths) => runJest('unit', paths),
  phone: async () =>
    runJest('phone', ['-c', join(MOBILE, 'phone/jest.config.js')], {
      PHONE_PORT: String(await freePort(4400)),
    }),
  web: async () => {
    const twins = unusedTwins()
    return twins.length ? faultless(twins) : whole(await buildWeb(logOf('web')))
  },
  android: async () => {
    const out = join(BUILD, 'android')
    const args = ['export', '--platform', 'android', '--output-dir', out]
    return whole(await run(bin('expo'), args, { cwd: MOBILE, log: logOf('android'), env: QUIET }))
  },
  native: async () => {
    // Written from a copy: prebuild also edits the files of the project that it is given.
    const scratch = join(BUILD, 'native')
    rmSync(scratch, { recursive: true, force: true })
    mkdirSync(scratch, { recursive: true })
    for (const name of ['app.config.js', 'package.json', 'assets', 'plugins']) {
      cpSync(join(MOBILE, name), join(scratch, name), { recursive: true })
    }
    const args = ['prebuild', '--platform', 'android', '--no-install']
    const done = await run(bin('expo'), args, { cwd: scratch, log: logOf('native'), env: QUIET })
    return done.code ? whole(done) : faultless(await manifestFaults(scratch, MOBILE))
  },
  journeys: async () => {
    const report = join(BUILD, 'journeys.json')
    rmSync(report, { force: true })
    const env = {
      ...QUIET,
      CHROMIUM_PATH: await findChromium(),
      JOURNEYS_PORT: String(await freePort(4300)),
      PLAYWRIGHT_JSON_OUTPUT_NAME: report,
    }
    const args = ['test', '-c', join(MOBILE, 'journeys/playwright.config.ts'), '--reporter=list,json']
    const done = await run(bin('playwright'), args, { log: logOf('journeys'), env })
    return countsOf(report, done, journeyCounts)
  },
}

/** One after the other: later rounds need the web build, and the journeys need the processor for themselves. */
const ROUNDS = [
  ['lock', 'types', 'lint', 'circles', 'compiler', 'entries', 'start', 'web'],
  ['unit', 'android', 'native', 'phone'],
  ['journeys'],
]

/**
 * Runs the named checks, or all; prints how each went and the sum; true when nothing failed. With `paths`, only the
 * unit tests below these run.
 */
export async function runChecks(names = Object.keys(CHECKS), paths = []) {
  const total = { passed: 0, failed: 0 }
  const broken = []
  const toDo = []
  const going = new Set()
  const endWaiting = showWaiting(() => [...going].join(', '))
  const rounds = ROUNDS.map((round) => round.filter((name) => names.includes(name) && CHECKS[name]))
  for (const round of rounds) {
    await Promise.all(
      round.map(async (name) => {
        if (name === 'journeys' && broken.includes('web')) return
        const began = Date.now()
        going.add(name)
        const result = await CHECKS[name](paths).catch((error) => {
          if (error instanceof ToDo) toDo.push(error.message)
          return { passed: 0, failed: 1, output: error instanceof ToDo ? '' : `${error.stack}\n` }
        })
        going.delete(name)
        total.passed += result.passed
        total.failed += result.failed
        const seconds = ((Date.now() - began) / 1000).toFixed(1)
        const mark = result.failed ? 'FAILED' : 'ok'
        say(
          `${mark.padEnd(7)}${name.padEnd(10)}${String(result.passed).padStart(5)} passed ${seconds.padStart(7)} s`,
        )
        if (!result.failed) return
        broken.push(name)
        if (!result.output) return
        say(result.output)
        say(`${name}: the whole output is in ${relative(ROOT, BUILD)}/logs`)
        if (name === 'journeys') say('Screenshots and traces: src/apps/mobile/journeys/results')
      }),
    )
  }
  endWaiting()
  say(`${total.passed} passed, ${total.failed} failed`)
  toDo.forEach(say)
  return total.failed === 0
}
