import { spawnSync } from 'node:child_process'
import { EventEmitter, once } from 'node:events'
import { existsSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setImmediate } from 'node:timers/promises'
import { WebSocket, WebSocketServer } from 'ws'
import { plainText } from './escapes'
import { type Runner, startRunner } from './runner'
import { Shell } from './shell'

jest.setTimeout(60_000)

type Frame = Record<string, unknown> & { type: string }

/** A client of the terminal socket that remembers what it was sent. */
class Client {
  text = ''
  bytes = 0
  frames: Frame[] = []
  closed: { code: number; reason: string } | null = null
  private waiting: (() => void)[] = []

  constructor(readonly socket: WebSocket) {
    socket.on('message', (data: Buffer, isBinary) => {
      if (isBinary) {
        this.bytes += data.length
        this.text = (this.text + data.toString()).slice(-100_000)
      } else this.frames.push(JSON.parse(data.toString()))
      this.check()
    })
    socket.on('close', (code, reason) => {
      this.closed = { code, reason: reason.toString() }
      this.check()
    })
  }

  private check(): void {
    for (const look of this.waiting) look()
  }

  /** Resolves as soon as the question has an answer; a test that waits in vain runs out of its time. */
  until<Found>(ask: () => Found | undefined | false | null): Promise<Found> {
    return new Promise((resolve) => {
      const look = () => {
        const found = ask()
        if (!found) return
        this.waiting = this.waiting.filter((one) => one !== look)
        resolve(found)
      }
      this.waiting.push(look)
      look()
    })
  }

  sees(text: string): Promise<boolean> {
    return this.until(() => plainText(this.text).includes(text))
  }

  hello(): Promise<Frame> {
    return this.until(() => this.frames.find((one) => one.type === 'hello'))
  }

  wheel(holder: boolean): Promise<Frame> {
    return this.until(() => {
      const last = this.frames.findLast((one) => one.type === 'wheel')
      return last?.holder === holder && last
    })
  }

  type(text: string): void {
    this.socket.send(Buffer.from(text))
  }
}

const ASKS = 'cmd=shell&hello=1'
const environment = process.env
let folder: string
let runner: Runner
let server: WebSocketServer
/** The runner's ends of the sockets. */
let seats: WebSocket[]

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'runner-'))
  // A bare shell: the settings of whoever runs the tests are left alone.
  process.env = { ...environment, HOME: folder, SHELL: undefined, HUB_SECRET: 'not for shells' }
  runner = startRunner({ workspaces: [{ id: 'tea', name: 'Tea', folder }] })
  seats = []
  server = new WebSocketServer({ host: '127.0.0.1', port: 0 })
  server.on('connection', (socket, request) => {
    seats.push(socket)
    runner.openSocket(request.url ?? '', socket)
  })
  await once(server, 'listening')
})

afterEach(async () => {
  await runner.close()
  for (const socket of server.clients) socket.terminate()
  await new Promise((resolve) => server.close(resolve))
  rmSync(folder, { recursive: true, force: true })
  process.env = environment
})

function dial(query = `${ASKS}&wheel=1&closed=1`, path = '/workspaces/tea/term'): Client {
  return new Client(new WebSocket(`ws://127.0.0.1:${(server.address() as AddressInfo).port}${path}?${query}`))
}

const watch = (sid: unknown) => dial(`${ASKS}&sid=${sid}&attach=1&wheel=1&take=0&closed=1`)

async function ask(method: string, path: string) {
  const request = {
    method,
    path,
    headers: new Headers(),
    body: new Uint8Array(),
    signal: AbortSignal.timeout(30_000),
  }
  const answer = await runner.handle(request)
  return { status: answer.status, body: answer.status === 204 ? null : await answer.json() }
}

/** A process that has ended may still be listed as a zombie. */
function isRunning(pid: string): boolean {
  return /^[^Z]/.test(spawnSync('ps', ['-o', 'stat=', '-p', pid], { encoding: 'utf8' }).stdout?.trim() ?? '')
}

test('a shell runs in the workspace, reads any script and knows none of the hub’s secrets', async () => {
  const client = dial()
  expect(await client.hello()).toMatchObject({ cmd: 'shell', resumed: false })
  expect(await client.wheel(true)).not.toHaveProperty('free')
  client.type('echo "чай $((40 + 2)) [$HUB_SECRET] $TERM"; pwd\r')
  await client.sees('чай 42 [] xterm-256color')
  await client.sees(folder)
})

test('what tests type stays out of the history of the person', async () => {
  const history = join(folder, 'history')
  writeFileSync(join(folder, '.bashrc'), `HISTFILE=${history}`)
  const typeAndLeave = async () => {
    const client = dial()
    await client.hello()
    client.type('echo typed-$((1 + 1))\r')
    await client.sees('typed-2')
    client.type('exit\r')
    await client.until(() => client.closed)
  }
  process.env.SHELL = '/bin/bash'
  process.env.HUB_CONTROL_KEY = 'test-key'
  await typeAndLeave()
  expect(readdirSync(folder)).toEqual(['.bashrc'])
  process.env.HUB_CONTROL_KEY = ''
  await typeAndLeave()
  expect(existsSync(history)).toBe(true)
})

test('whoever joins an agent learns which conversation it holds', async () => {
  writeFileSync(join(folder, 'claude'), '#!/bin/sh\necho "$@"; cat', { mode: 0o755 })
  process.env.PATH = `${folder}:${process.env.PATH}`
  const client = dial('cmd=claude&hello=1&thread=3f2a-1')
  const { sid, thread } = await client.hello()
  expect(thread).toBe('3f2a-1')
  await client.sees('--session-id 3f2a-1')
  expect(await watch(sid).hello()).toMatchObject({ resumed: true, thread })
})

test('a watcher sees everything, types nothing, and takes over with its own size', async () => {
  const first = dial()
  const { sid } = await first.hello()
  first.type('echo one-$((1 + 1))\r')
  await first.sees('one-2')
  const second = watch(sid)
  expect(await second.hello()).toMatchObject({ sid, resumed: true })
  expect(await second.wheel(false)).not.toHaveProperty('free')
  await second.sees('one-2')

  second.socket.send('{"cols":101,"rows":31}')
  second.type('echo ignored-$((1 + 1))\r')
  second.socket.send('{"type":"take"}')
  await second.wheel(true)
  expect(await first.wheel(false)).toMatchObject({ cols: 101, rows: 31 })
  second.type('stty size\r')
  await first.sees('31 101')
  expect(plainText(first.text)).not.toContain('ignored')

  second.socket.close()
  await first.until(() => first.frames.at(-1)?.free === true)
})

test('only real sizes reach the shell', async () => {
  const client = dial()
  await client.hello()
  const unreal = ['{"cols":120,"rows":3}', '{"cols":120.5,"rows":40}', '{"cols":"120","rows":40}', 'no json']
  for (const [at, frame] of unreal.entries()) {
    client.socket.send(`{"cols":${90 + at},"rows":33}`)
    client.socket.send(frame)
    client.type('stty size\r')
    await client.sees(`33 ${90 + at}`)
  }
})

test('a shell outlives its socket and comes back with its text', async () => {
  const first = dial()
  const { sid } = await first.hello()
  first.type('kept=still; echo before-$((2 + 3))\r')
  await first.sees('before-5')
  first.socket.terminate()
  await once(first.socket, 'close')

  const again = watch(sid)
  expect(await again.hello()).toMatchObject({ sid, resumed: true })
  expect(await again.wheel(false)).toMatchObject({ free: true })
  await again.sees('before-5')
  again.type('echo $kept-there\r')
  await again.wheel(true)
  await again.sees('still-there')
})

test('the end of a shell is told once and is final', async () => {
  const client = dial()
  const { sid } = await client.hello()
  client.type('exit 3\r')
  const end = { code: 1000, reason: 'the shell ended with 3' }
  expect(await client.until(() => client.closed)).toEqual(end)
  expect(client.frames.at(-1)).toMatchObject({ type: 'gone', sid, code: 3 })
  const late = watch(sid)
  expect(await late.until(() => late.closed)).toEqual({ code: 1000, reason: 'the shell has ended' })
})

test('live shells are listed, and closing one ends what runs in it', async () => {
  const client = dial()
  const { sid } = await client.hello()
  client.type('sleep 600 & echo child=$!; fg\r')
  const child = await client.until(() => /child=(\d+)/.exec(plainText(client.text))?.[1])
  const list = async () => (await ask('GET', '/workspaces/tea/terms')).body.sessions
  // The shell writes the command's name before it has handed the terminal over.
  while (!(await list())[0].busy) await setImmediate()
  expect(await list()).toMatchObject([{ sid, cmd: 'shell', attached: true, busy: true }])
  expect((await ask('GET', '/sessions?limit=5')).body.sessions).toMatchObject([
    { id: sid, workspaceId: 'tea', kind: 'shell', agent: 'shell', title: 'sleep', live: true, busy: true },
  ])

  expect((await ask('DELETE', `/workspaces/tea/terms/${sid}`)).status).toBe(204)
  expect(await client.until(() => client.closed)).toEqual({ code: 1000, reason: 'the shell was closed' })
  while (isRunning(child)) await setImmediate()
  expect(await list()).toEqual([])
  expect((await ask('DELETE', `/workspaces/tea/terms/${sid}`)).status).toBe(404)
})

test('a shell that nobody comes back to ends', async () => {
  await runner.close()
  runner = startRunner({ workspaces: [{ id: 'tea', name: 'Tea', folder }], lingerMs: 1 })
  const client = dial()
  const { sid } = await client.hello()
  client.type('echo ready-$((1 + 1))\r')
  await client.sees('ready-2')
  const [seat] = seats
  client.socket.close()
  await once(seat!, 'close')
  const late = watch(sid)
  await late.until(() => late.closed)
  expect((await ask('GET', '/workspaces/tea/terms')).body.sessions).toEqual([])
})

test('a paste waits for a program that does not read yet, and nothing else waits with it', async () => {
  const writer = dial()
  await writer.hello()
  writer.type('stty raw -echo; echo rea""dy; until [ -e go ]; do sleep 0.05; done; head -c 300000 | wc -c\n')
  await writer.sees('ready')
  writer.type('я'.repeat(150_000))
  const other = dial()
  await other.hello()
  other.type('touch go\n')
  await writer.sees('300000')
})

test('a flood fills no memory, waits for no watcher and stops at a key', async () => {
  const client = dial()
  const { sid } = await client.hello()
  let most = 0
  const measuring = setInterval(() => {
    most = Math.max(most, ...seats.map((one) => one.bufferedAmount))
  }, 5)
  client.type('yes "a long line of a log"\r')
  const watcher = watch(sid)
  await watcher.until(() => watcher.bytes > 0)
  watcher.socket.pause()
  await client.until(() => client.bytes > 8_000_000)
  clearInterval(measuring)
  expect(most).toBeLessThan(1_500_000)

  client.type('\u0003')
  client.type('echo calm-$((1 + 1))\r')
  await client.sees('calm-2')
  watcher.socket.resume()
  await watcher.sees('calm-2')
  const late = watch(sid)
  await late.sees('calm-2')
  expect(late.bytes).toBeLessThan(600_000)
})

/** A shell whose only client takes each message when `take` lets it; gives everything that the client was sent. */
async function readAll(script: string, take: (done: () => void) => void, onText = (_text: string) => '') {
  let text = ''
  const reader = Object.assign(new EventEmitter(), {
    send(data: Buffer | string, done?: () => void) {
      if (typeof data === 'string') return
      text += data.toString()
      const answer = onText(text)
      if (answer) reader.emit('message', Buffer.from(answer), true)
      if (done) take(done)
    },
    close: () => reader.emit('close'),
  })
  const program = { file: '/bin/sh', args: ['-c', script] }
  const shell = new Shell({
    sid: 'count',
    cmd: 'shell',
    program,
    folder,
    now: Date.now,
    lingerMs: 0,
    onEnd: () => {},
  })
  shell.join(reader as unknown as WebSocket, { wantsHello: false, wantsWheel: false, watches: false })
  await shell.ended
  return text
}

const numbersTo = (last: number) => Array.from({ length: last }, (_, at) => `${at + 1}\r\n`).join('')

test.each([
  ['at once', 'seq 300000', 300_000],
  [
    'bit by bit',
    'at=0; while [ $at -lt 160000 ]; do seq $((at + 1)) $((at += 4000)); sleep 0.01; done',
    160_000,
  ],
])(
  'whoever holds the wheel misses nothing that comes %s, however slowly it reads',
  async (_how, script, last) => {
    let slow = 2
    const text = await readAll(script, (done) => {
      slow -= 1
      setTimeout(done, slow < 0 ? 0 : 800)
    })
    expect(text === numbersTo(last)).toBe(true)
  },
)

test('the last words of a program reach a client that still takes the first', async () => {
  let isAnswered = false
  const text = await readAll(
    'echo ready; read answer; seq 1000',
    () => {},
    () => {
      const answer = isAnswered ? '' : 'go\r'
      isAnswered = true
      return answer
    },
  )
  expect(text).toBe(`ready\r\ngo\r\n${numbersTo(1000)}`)
})

test.each([
  ['an unknown workspace', '/workspaces/none/term', ASKS, { code: 'not_found', status: 404 }],
  ['a tool that is not here', '/workspaces/tea/term', 'cmd=none', { code: 'not_installed', status: 409 }],
  ['an unknown socket', '/workspaces/tea/other', ASKS, { code: 'not_opened', status: 404 }],
])('%s is refused with a reason and for good', async (_case, path, query, refusal) => {
  const client = dial(`${query}&closed=1`, path)
  const closed = await client.until(() => client.closed)
  expect(client.frames).toEqual([{ type: 'closed', ...refusal }])
  expect(closed).toEqual({ code: 4000 + refusal.status, reason: refusal.code })
})
