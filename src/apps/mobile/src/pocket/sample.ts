/*
 * Holds a complete small worker as text, from its configuration to its routes, so that a project
 * can be run before anything is cloned. The entry logs the request and hands it to the router,
 * which greets, saves and lists notes, or fails, depending on the path. Nothing here is executed
 * by the app itself; the files are only strings.
 */
import type { Files } from '@corvane/core/pocket/project/paths'

/**
 * Must be a key of the map below, since the project starts its run from this path.
 */
export const SAMPLE_ENTRY = 'src/index.ts'

/**
 * The sources sit in template literals, so their own backticks and placeholders are escaped;
 * unescaped, they would be filled in when the app loads. With GREETING as "Hello",
 * /hello?name=Quill answers "Hello, Quill!". The /boom route parses text that is not JSON and so
 * throws, which gives a run with an error to look at.
 */
export const SAMPLE_FILES: Files = {
  'wrangler.toml': `name = "pocket-sample"
compatibility_date = "2025-01-01"

kv_namespaces = [
  { binding = "NOTES", id = "local" }
]

[vars]
GREETING = "Hello"
`,
  'src/index.ts': `import { route } from './routes'

export interface Env {
  GREETING: string
  NOTES: Namespace
}

interface Namespace {
  get(key: string): Promise<string | null>
  put(key: string, value: string): Promise<void>
  list(options: { prefix: string }): Promise<{
    keys: { name: string }[]
  }>
}

export default {
  fetch(request: Request, env: Env) {
    const { pathname } = new URL(request.url)
    console.log(request.method, pathname)
    return route(request, env)
  },
}
`,
  'src/routes.ts': `import type { Env } from './index'
import { parseNote } from './notes'

export async function route(request: Request, env: Env) {
  const url = new URL(request.url)
  switch (url.pathname) {
    case '/hello':
      return hello(url, env)
    case '/notes':
      return request.method === 'POST'
        ? save(request, env)
        : list(env)
    case '/boom':
      return json(JSON.parse('no JSON'))
    default:
      return new Response('not found', { status: 404 })
  }
}

function hello(url: URL, env: Env) {
  const name = url.searchParams.get('name') ?? 'world'
  return json({ text: \`\${env.GREETING}, \${name}!\` })
}

async function save(request: Request, env: Env) {
  const { text } = parseNote(await request.text())
  await env.NOTES.put(\`note:\${Date.now()}\`, text)
  console.info('saved', text)
  return json({ saved: text }, 201)
}

async function list(env: Env) {
  const { keys } = await env.NOTES.list({ prefix: 'note:' })
  const texts = keys.map(({ name }) => env.NOTES.get(name))
  return json({ notes: await Promise.all(texts) })
}

function json(value: unknown, status = 200) {
  return Response.json(value, { status })
}
`,
  'src/notes.ts': `export interface Note {
  text: string
}

export function parseNote(body: string): Note {
  const text = JSON.parse(body)?.text
  if (typeof text !== 'string') {
    throw new Error('a note needs a text')
  }
  return { text }
}
`,
}
