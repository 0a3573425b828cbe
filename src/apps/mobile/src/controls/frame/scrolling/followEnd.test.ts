/*
 * Gives followsEnd a place before and a place now, and checks whether the thread still follows its
 * end.
 */
import { followsEnd } from './followEnd'

/**
 * By default the end is at offset 1500, as 2000 - 500 leaves nothing below; 1440 is 60 short of
 * it.
 */
const at = (offset: number, content = 2000, window = 500) => ({ offset, content, window })

test.each([
  ['content grows faster than it is followed', true, at(1500), at(1520, 2600), true],
  ['the keyboard rises', true, at(1500), at(1500, 2000, 200), true],
  ['the keyboard goes', true, at(1800, 2000, 200), at(1500), true],
  ['the person moves up a little', true, at(1500), at(1490), false],
  ['the person moves up while an answer grows', true, at(1500), at(1490, 2040), false],
  ['older rows come in above the person', false, at(100), at(1100, 3000), false],
  ['the person comes back near the end', false, at(1000), at(1440), true],
])('%s', (_, followed, before, now, follows) => {
  expect(followsEnd(followed, before, now)).toBe(follows)
})
