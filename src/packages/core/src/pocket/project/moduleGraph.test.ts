import { importsOf, pathsForEntry } from './moduleGraph'

test('imports are listed form by form, without those in comments', () => {
  const script = `require("d"); import ( 'c' ); import 'b'; // import 'no'
    const url = 'http://x'; /* from 'no' */ export * from"a"; import x from 'b' /* from 'open'`
  expect(importsOf(script)).toEqual(['a', 'b', 'c', 'd'])
})

const FILES = new Map(
  Object.entries({
    'app/src/index.ts': "import './a.js'; import './lib'; import '/top'; import 'pkg'; import './gone'",
    'app/src/a.ts': "import './index'",
    'app/src/lib/index.ts': '',
    'app/src/unused.ts': '',
    'app/wrangler.toml': '',
    'top.tsx': '',
    'tsconfig.base.json': '',
    'other/package.json': '',
    'db/migrations/1.sql': "from './no'",
    'db/seed.ts': "import './rows'",
    'db/rows.js': '',
  }),
)
const pathsFor = (entry: string) => pathsForEntry(entry, [...FILES.keys()], (path) => FILES.get(path))

test('an entry needs its imports, the configs around them and the data files', async () => {
  const { checkout, ...lists } = await pathsFor('./app/src/index.ts')
  expect(lists).toEqual({
    graph: [
      'app/src/a.ts',
      'app/src/index.ts',
      'app/src/lib/index.ts',
      'db/rows.js',
      'db/seed.ts',
      'top.tsx',
    ],
    configs: ['app/wrangler.toml', 'tsconfig.base.json'],
    data: ['db/migrations/1.sql', 'db/seed.ts'],
    unresolved: [{ import: './gone', importer: 'app/src/index.ts' }],
  })
  expect(checkout).toHaveLength(9)
})

test('an entry that is not there is unresolved', async () => {
  expect(await pathsFor('./app/no.ts')).toMatchObject({
    configs: ['tsconfig.base.json'],
    unresolved: [{ import: './app/no.ts', importer: '' }],
  })
})
