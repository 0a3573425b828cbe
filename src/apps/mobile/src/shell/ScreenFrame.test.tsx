/*
 * Types a word into a form inside ScreenFrame, changes who is signed in, and checks whether the
 * word is still there. The form holds its text in its own state, so the text goes exactly when the
 * frame mounts its children anew under another person key.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { useState } from 'react'
import { TextInput } from 'react-native'
import { draw } from '../testing/draw'
import { signInAs, signOutNow } from '../testing/fakePerson'
import { ScreenFrame } from './ScreenFrame'

function Form() {
  const [text, setText] = useState('')
  return <TextInput aria-label="Task" value={text} onChangeText={setText} />
}

const boris = () => signInAs({ email: 'boris@example.com' })

test.each([
  ['goes when somebody else takes over', [boris], ''],
  ['goes when somebody else signs in later', [signOutNow, boris], ''],
  ['stays for the same person after a session that ran out', [signOutNow, signInAs], 'secret'],
  ['stays in another workspace', [() => signInAs({ orgId: 'bakery' })], 'secret'],
])('what was typed into a screen %s', async (_, steps, left) => {
  signInAs()
  await draw(
    <ScreenFrame>
      <Form />
    </ScreenFrame>,
  )
  fireEvent.changeText(screen.getByLabelText('Task'), 'secret')
  // Each step gets its own act, so the frame also renders the signed-out moment between two
  // people.
  for (const step of steps) act(() => step())
  expect(screen.getByLabelText('Task').props.value).toBe(left)
})
