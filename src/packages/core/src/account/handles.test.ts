/*
 * Checks the handle rule at its limits and the sentence chosen for each refusal.
 */
import { handleFits, type ProfileRefusal, profileRefusalLine } from './handles'

test('a handle is cleaned before it is held to the rule', () => {
  // The filter gives back the typed text, so the third one keeps its blanks and capitals.
  const fitting = ['a1', 'a'.repeat(24), ' Ann_B-2 ']
  expect([...fitting, 'a', 'a'.repeat(25), '_a', '-a', 'a.b', 'a b'].filter(handleFits)).toEqual(fitting)
})

// The rows fix the order: lost connection, known code, message pattern, then step. "constructor"
// must not pass as a code.
test.each<[ProfileRefusal, string]>([
  [{ code: 'handle_taken', message: 'Failed to FETCH' }, 'We could not reach Corvane.'],
  [{ code: 'bad_face', message: 'is taken' }, 'That face is not'],
  [{ message: 'a handle is 2-24 characters' }, 'A handle is 2 to 24 characters'],
  [{ code: 'conflict', message: 'ann is taken' }, 'That handle is taken.'],
  [{ code: 'constructor', step: 'draw' }, 'The drawing did not come out.'],
  [{ step: 'load' }, 'Your profile did not load.'],
  [{ step: 'save' }, 'That did not go through.'],
])('%j reads "%s"', (refusal, words) => {
  expect(profileRefusalLine(refusal)).toContain(words)
})
