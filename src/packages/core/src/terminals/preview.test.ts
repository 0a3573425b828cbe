/*
 * Checks the two readers of raw terminal text: one makes a preview line out of output, the other
 * tells a terminal's own reports from typing.
 */
import { processorMs } from '../processorMs'
import { cleanPreview, termInputIsReport } from './preview'

const ESC = '\u001b'

// A preview needs three letters or digits: "ok 1" has exactly three, "ok" only two.
test.each([
  [`${ESC}[32mok 1${ESC}[0m`, 'ok 1'],
  [`[0;1mBuild\r\n\tdone ⠙`, 'Build done'],
  [`${ESC}(Bвот и всё${ESC}=`, 'вот и всё'],
  ['ok', undefined],
  ['⠋⠙⠹ ...', undefined],
  [42, undefined],
])('the preview of %j is %p', (output, preview) => {
  expect(cleanPreview(output)).toBe(preview)
})

// One typed character after a report makes the whole input typing. An arrow key, `[A`, is typing
// too, and an operating system answer ends at its first bell, which leaves "ls" outside.
test.each([
  [`${ESC}[12;40R`, true],
  [`${ESC}[?1;2c${ESC}[I`, true],
  [`${ESC}[<0;10;5M${ESC}[<0;10;5m`, true],
  [`${ESC}[M !!`, true],
  [`${ESC}]11;rgb:00/00/00\u0007${ESC}P1$r0m${ESC}\\`, true],
  [`${ESC}[12;40Rx`, false],
  [`${ESC}[A`, false],
  [`${ESC}]11;a\u0007ls\u0007`, false],
  ['ls\r', false],
  ['', false],
])('%j is a report of the terminal itself: %p', (input, isReport) => {
  expect(termInputIsReport(input)).toBe(isReport)
})

// The closing "x" spoils the match only after 20,000 reports, which is where a pattern that
// backtracks would take very long.
test('a long paste of reports is told apart at once', () => {
  const started = processorMs()
  expect(termInputIsReport(`${`${ESC}]0;title\u0007`.repeat(20_000)}x`)).toBe(false)
  expect(processorMs() - started).toBeLessThan(1000)
})
