/*
 * Checks the Markdown functions against small inputs written out by hand, and the growing parser
 * against a whole read of the same text. Trees are printed on one line by `inline` and `block`, so
 * an expected result fits beside its source. The later groups feed prefixes, random cuts and very
 * long or deeply nested input, where the result matters less than that it agrees with
 * `parseMarkdown` or arrives in time.
 */
import { MAX_DEPTH, parseMarkdown } from './blocks'
import { splitFrontmatter } from './frontMatter'
import { growingParser } from './growing'
import { parseInline } from './inline'
import { collectTasks, headings, markdownTitle, slugify, toggleTask } from './outline'
import { markdownToPlain } from './plain'
import type { MarkdownBlock, MarkdownInline } from './tree'

/**
 * Only the sources of the specification's examples are used, as input for the growing parser;
 * their expected HTML is dropped. The arrow stands for a tab there.
 */
const examples: string[] = jest
  .requireActual('commonmark-spec')
  .tests.map(({ markdown }: { markdown: string }) => markdown.replaceAll('→', '\t'))

/** A tree on one line, such as `em(a) text`. */
const inline = (nodes: MarkdownInline[]): string =>
  nodes
    .map((node) => {
      if (node.t === 'img') return `img(${node.alt}@${node.src})`
      if ('kids' in node) return `${node.t}(${inline(node.kids)}${node.t === 'link' ? `@${node.href}` : ''})`
      return node.t === 'code' ? `code(${node.v})` : node.v
    })
    .join('')

/**
 * Blocks are joined by a space and list items by a comma, so `ul(p(a) ul(p(b)))` is one item with
 * a nested list, and `ul(p(a), p(b))` is two items.
 */
function block(one: MarkdownBlock): string {
  switch (one.t) {
    case 'p':
      return `p(${inline(one.kids)})`
    case 'h':
      return `h${one.level}(${inline(one.kids)})`
    case 'code':
      return `code${one.lang ? `:${one.lang}` : ''}(${one.v})`
    case 'quote':
      return `quote(${blocks(one.blocks)})`
    case 'list': {
      const items = one.items.map((item) => (item.task ? (item.done ? '☑' : '☐') : '') + blocks(item.blocks))
      return `${one.ordered ? 'ol' : 'ul'}(${items.join(', ')})`
    }
    case 'table':
      return `table(${[one.head, ...one.rows].map((cells) => cells.map(inline).join(',')).join('; ')})`
    case 'props':
      return `props(${one.rows.map(({ key, value }) => `${key}=${value}`).join('; ')})`
    case 'hr':
      return 'hr'
  }
}
const blocks = (list: MarkdownBlock[]) => list.map(block).join(' ')

// A refused link leaves its words, as `u` for `[u](javascript:x)`. A refused image without words
// leaves its target, as `ftp:x`.
test.each([
  ['snake_case_name a__b__c', 'snake_case_name a__b__c'],
  ['x _a_, __b__ _c _', 'x em(a), strong(b) _c _'],
  ['2 * 3 * 4', '2 em( 3 ) 4'],
  ['*a\nb* **c\nd**', '*a\nbem( )*c\nd**'],
  ['***a***', 'strong(*a)*'],
  ['~~a **b**~~ ~c~', 'del(a strong(b)) ~c~'],
  ['` *a* ` ``b`c``', 'code(*a*) code(b`c)'],
  ['``a`', 'code()a`'],
  ['```a`` b', 'code(`a) b'],
  [
    '[*t*](HTTPS://x) [t](#x) [t](/p:q) [t](docs/x)',
    'link(em(t)@HTTPS://x) link(t@#x) link(t@/p:q) link(t@docs/x)',
  ],
  ['[t](file:x) [u](javascript:x) [v](a/b:c) [w]() [x](a b)', 't u v w [x](a b)'],
  ['![*a*](/c.png) ![a](mailto:x) ![](ftp:x)![]()', 'img(*a*@/c.png) a ftp:x'],
])('inline %j', (text, tree) => {
  const nodes = parseInline(text)
  expect(inline(nodes)).toBe(tree)
  // Neighbouring texts must be merged. The printed tree cannot show a split, since two texts print
  // like one.
  expect(nodes.some((node, at) => node.t === 'text' && nodes[at + 1]?.t === 'text')).toBe(false)
})

// In `key:value` no white space follows the colon, so there is no property and both `---` lines
// become rules. Front matter without an end is read as ordinary blocks in the same way.
test.each([
  [' \n\n', ''],
  ['a\r\n b\r\rc', 'p(a\n b) p(c)'],
  ['\uFEFF---\r\ntitle: "a"\r\n---\r\n# Body ##', 'props(title=a) h1(Body)'],
  ['---\ntags:\n  - a\n  - b\n# note\ndesc: |\n  one\n  two\n...', 'props(tags=a, b; desc=one two)'],
  ['---\nkey:value\n---', 'hr p(key:value) hr'],
  ['---\nkey: value', 'hr p(key: value)'],
  ['para\n---\n* * *\n--', 'p(para) hr hr p(--)'],
  ['    ---\n\n\tb\n\nc\n    d', 'code(---\n\nb) p(c\n    d)'],
  ['#Title\n  # Title\n####### Title\n## C#', 'p(#Title\n  # Title\n####### Title) h2(C#)'],
  ['a\n```ts\n# b\n~~~\n```\n~~~\nc\n', 'p(a) code:ts(# b\n~~~) code(c\n)'],
  ['> a\n- b\n\n> > c', 'quote(p(a) ul(p(b))) quote(quote(p(c)))'],
  ['a | b\n---', 'table(a,b)'],
  ['| a | b |\n|:-|-:|\n| 1 |\n1|2|3\nend', 'table(a,b; 1; 1,2,3) p(end)'],
  ['- a\nb', 'ul(p(a)) p(b)'],
  ['- a\n\n10. b\n11) c', 'ul(p(a)) ol(p(b), p(c))'],
  ['- a\n  - b\n\n  c\n- d', 'ul(p(a) ul(p(b)) p(c), p(d))'],
  ['- [x] two\n- [ ] one\n- [X]\n- [x]three', 'ul(☑p(two), ☐p(one), ☑, p([x]three))'],
])('blocks %j', (text, tree) => {
  expect(blocks(parseMarkdown(text))).toBe(tree)
})

test('front matter without a property is none', () => {
  expect(splitFrontmatter('---\n---\nbody')).toBeNull()
})

test.each([
  ['# Title\n\n- [x] **done** item', 'Title\n\ndone item'],
  ['---\na: b\n---\n```js\ncode\n```\n\n---\n> > 1. [see](/x) ![it](/y) #', 'code\n\nsee it'],
])('the plain text of %j', (text, plain) => {
  expect(markdownToPlain(text)).toBe(plain)
})

test('headings get anchors, and the first one is the title', () => {
  // Repeats are counted for each base slug: the second `A` becomes `a-1`, while `A 1` has `a-1` as
  // its own base, met for the first time, and keeps it.
  expect(headings('# A\n> ## A\n\n- ### A 1').map(({ slug }) => slug)).toEqual(['a', 'a-1', 'a-1'])
  expect(['!!!', 'Hello, World!', ' Привет,  мир '].map(slugify)).toEqual([
    'section',
    'hello-world',
    'привет-мир',
  ])
  expect(['text\n  ## Two ##\n# One', 'text'].map(markdownTitle)).toEqual(['Two', null])
})

test('a task is ticked by its number, and what only looks like one is not counted', () => {
  // The fenced line and the indented one before any list are code. That leaves `a`, `b` and `c` as
  // tasks 0, 1 and 2; `b` is indented as far as the code line but stands under a list item.
  const text = '```\n- [ ] code\n```\n    - [ ] code\n\n- [ ] a\n    - [X] b\n\n> 1. [ ] c'
  const done = (source: string) => collectTasks(parseMarkdown(source)).map((task) => task.done)
  expect(done(toggleTask(text, 0, true))).toEqual([true, true, false])
  expect(done(toggleTask(text, 1, false))).toEqual([false, false, false])
  expect(toggleTask(text, 2, true)).toBe(text.replace(/\[ \] c$/, '[x] c'))
  // A number behind the last task changes nothing.
  expect(toggleTask(text, 3, true)).toBe(text)
})

describe('a growing text', () => {
  test('reads as the whole text does after every character', () => {
    const texts = [...examples, 'a\nb|c\n- d\n\n1\n\n2. e\r\n\r\nx|y\n-|-\n\n    f\n\n    g\n\n---\nh\n\ni\n']
    // One parser for all: each text also replaces another.
    const parse = growingParser()
    // Three sources are joined at a time, so blocks of one example also meet those of the next.
    for (let at = 0; at < texts.length; at += 3) {
      const text = texts.slice(at, at + 3).join('\n')
      for (let end = 0; end <= text.length; end++) {
        const part = text.slice(0, end)
        // The strings are compared first, and `toEqual` runs only when they differ.
        if (JSON.stringify(parse(part)) !== JSON.stringify(parseMarkdown(part)))
          expect(parse(part)).toEqual(parseMarkdown(part))
      }
    }
  })

  test('reads as the whole text does at random cuts of random texts', () => {
    // Repeated entries weigh the choice: three of the eight indents are empty.
    const indents = ['', '', '', ' ', '  ', '    ', '\t', '      ']
    const marks = [
      '',
      '- ',
      '* ',
      '1. ',
      '12) ',
      '> ',
      '# ',
      '- [ ] ',
      '|',
      '```',
      '~~~',
      '---',
      '***',
      'key: ',
    ]
    const words = ['', '', 'a', '*b*', '`c', 'd|e', '-|-', '---', '_f_ [g](/h)', '```', '#']
    const ends = ['\n', '\n', '\n', '\n\n', '\n \n', '\r\n', '\r', '\n\n\n']
    // The fixed seed gives the same texts on every run, so a failure can be repeated.
    let seed = 7
    const below = (limit: number) => {
      // The product stays far below 2^53 and is exact. The first step gives 7 * 48271 = 337897,
      // and 337897 % 12 = 1, so the first text has 2 + 1 = 3 lines.
      seed = (seed * 48271) % 2147483647
      return seed % limit
    }
    const one = (of: string[]) => of[below(of.length)]!
    for (let round = 0; round < 1500; round++) {
      const parse = growingParser()
      const lines = Array.from(
        { length: 2 + below(12) },
        () => one(indents) + one(marks) + one(words) + one(ends),
      )
      const text = lines.join('')
      for (let end = 0; end < text.length; ) {
        // Each cut adds 1 to 12 characters, so it can fall inside a mark or between `\r` and `\n`.
        end = Math.min(text.length, end + 1 + below(12))
        const part = text.slice(0, end)
        if (JSON.stringify(parse(part)) !== JSON.stringify(parseMarkdown(part)))
          expect({ part, tree: blocks(parse(part)) }).toEqual({ part, tree: blocks(parseMarkdown(part)) })
      }
    }
  })

  test('keeps the blocks that are settled', () => {
    const parse = growingParser()
    const [first] = parse('a\n\nb\n\nc')
    // `toBe` compares identity: the block must be the same object, not just an equal one.
    expect(parse('a\n\nb\n\ncd')[0]).toBe(first)
  })
})

describe('hostile input', () => {
  const N = 100_000
  const runs = [
    '[',
    '*',
    '>',
    '`',
    '_',
    '- ',
    '> ',
    '1. ',
    '![',
    '[](',
    ' _a',
    ' __a',
    '|',
    '#',
    ' #',
    '\n',
    '*\n',
    '~',
  ]
  // A pattern that backtracks takes minutes over these, and runs into the time limit.
  test.each(runs)('%j many times over is read in one pass', (run) => {
    // The run stands alone, between letters, behind a long gap in a heading, and under a line that
    // may be a table head.
    for (const text of [
      run.repeat(N),
      `a${run.repeat(N)}a`,
      `# a${' '.repeat(N)}${run}a`,
      `a|\n${run.repeat(N)}a`,
    ]) {
      expect(parseMarkdown(text)).toBeInstanceOf(Array)
      markdownToPlain(text)
      markdownTitle(text)
      toggleTask(text, 0, true)
    }
  })

  const depths = Array.from({ length: MAX_DEPTH }, (_, at) => at + 1)
  // A line with `depth` quote marks, such as `>>>a` for 3.
  const quotes = (depth: number) => `${'>'.repeat(depth)}a\n`
  const LINES = 1000
  test.each([
    ['quotes that begin together', `${quotes(MAX_DEPTH)}${'b>\n'.repeat(LINES)}`],
    ['quotes that begin one by one', `${depths.map(quotes).join('')}${'b\n'.repeat(LINES)}`],
    [
      'quotes that end one by one',
      `${quotes(MAX_DEPTH)}${'b\n'.repeat(LINES)}${depths.map((depth) => '>'.repeat(MAX_DEPTH - depth)).join('\n')}`,
    ],
    ['lists with blank lines', `${'- '.repeat(MAX_DEPTH)}a${'\n'.repeat(LINES)}  b`],
  ])('the lines behind nested %s are not read once a level', (_, text) => {
    // Each reading of a line asks whether it is blank.
    const trim = jest.spyOn(String.prototype, 'trim')
    expect(parseMarkdown(text)).toHaveLength(1)
    // The count is read before `mockRestore`, which clears the calls. Restoring before the check
    // keeps a failure from leaving the spy in place for other tests.
    const readings = trim.mock.calls.length
    trim.mockRestore()
    // The bound is 10000 for 1000 lines and does not grow with the nesting.
    expect(readings).toBeLessThan(10 * LINES)
  })

  test('what is nested too deep stays text', () => {
    // Of the `MAX_DEPTH + 2` marks the last two are beyond the limit and remain in the paragraph
    // as `>>a`.
    expect(blocks(parseMarkdown(`${'>'.repeat(MAX_DEPTH + 2)}a`))).toBe(
      `${'quote('.repeat(MAX_DEPTH)}p(>>a)${')'.repeat(MAX_DEPTH)}`,
    )
  })
})
