/*
 * Draws each screen that depends on the list of machines and checks that a failed read is not
 * shown as an empty list. The table runs one course for all of them: the read is refused, the
 * retry button is pressed, the second read is held open, and then it succeeds. A last test covers
 * a machine that is listed but asleep.
 */
import { Refusal } from '@corvane/core/refusal'
import { fireEvent, screen } from '@testing-library/react-native'
import type { ReactElement } from 'react'
import { CanvasScreen } from '../canvas/CanvasScreen'
import { FilesScreen } from '../files/FilesScreen'
import { LimitsScreen } from '../limits/LimitsScreen'
import { MachineScreen } from '../machines/computer/MachineScreen'
import { DevicesScreen } from '../machines/DevicesScreen'
import { MachinesScreen } from '../machines/MachinesScreen'
import { RunsScreen } from '../terminals/RunsScreen'
import { drawOver, list, machine } from '../testing/fakeMachines'
import { signInAs } from '../testing/fakePerson'
import { fakeService } from '../testing/fakeService'
import { untilCalm } from '../testing/untilCalm'
import { LoopModal } from './loop/LoopModal'
import { TasksScreen } from './TasksScreen'

// Gives the service one workspace and one run, so that "shop" and "Mend it" can appear once the
// machines are known.
beforeEach(() => {
  jest.spyOn(console, 'warn').mockImplementation()
  signInAs()
  fakeService.on('/workspaces', { body: [{ id: 'shop' }] })
  const task = { id: 'r', isolation: 'worktree', scope: { instruction: 'Mend it' } }
  fakeService.on('/proxy/runs', { body: [task] })
})

// The columns are the title, the screen, the words that claim there is nothing, and the words that
// prove the read came through.
test.each<[string, ReactElement, RegExp, RegExp]>([
  ['Machines', <MachinesScreen key="" />, /^No machines yet/, /^studio/i],
  ['Devices', <DevicesScreen key="" />, /^No machine of your own/, /^studio/i],
  ['My computer', <MachineScreen key="" />, /^None yet/, /^studio/i],
  ['Tasks', <TasksScreen key="" />, /^No (machine is connected|tasks) yet/, /^Mend it/],
  ['Canvas', <CanvasScreen key="" />, /^Connect a machine/, /^shop$|not built/],
  ['Files', <FilesScreen key="" />, /^Connect a machine/, /^shop$/],
  ['New loop', <LoopModal key="" />, /^No (machine yet|workspaces)/, /^shop$/],
  ['Limits', <LimitsScreen key="" />, /^Connect a computer/, /^studio$/],
  ['Shells', <RunsScreen key="" />, /^No machine yet/, /^shop$/],
])(
  '%s: machines that could not be read are not said to be none, and can be asked for again',
  async (_, drawn, none, shown) => {
    const { list: listed } = list(machine('studio', { name: 'studio', online: true }))
    // The drawn screen calls whatever answer holds at that moment, so the test can change the
    // outcome later without drawing again. It begins with a refusal.
    let answer: () => ReturnType<typeof listed> = () => Promise.reject(new Refusal('', { status: 403 }))
    drawOver({ list: () => answer() }, drawn)
    // Checked twice: here before the refusal has been shown, and again once the retry button is
    // there.
    expect(screen.queryByText(none)).toBeNull()
    const retry = await screen.findByRole('button', { name: 'Try again' })
    expect(screen.queryByText(none)).toBeNull()
    // Takes the resolve function out of the promise, so that the test decides when the second read
    // ends.
    let tell = () => {}
    const asked = new Promise<void>((resolve) => {
      tell = resolve
    })
    // Must be set before the press, or the retry would be refused as well. It waits for tell and
    // only then lists the machine.
    answer = () => asked.then(listed)
    fireEvent.press(retry)
    await untilCalm()
    // What is being asked for again is still not known, and the button stays where the person has pressed it.
    screen.getByRole('button', { name: 'Try again' })
    // Until here the second read was open; now the list arrives and the screen can show its
    // content.
    tell()
    expect((await screen.findAllByText(shown)).length).toBeGreaterThan(0)
    expect(screen.queryByText(none)).toBeNull()
  },
)

// Here the list itself can be read, but its only machine sleeps. The screen has to name that
// machine and say it did not answer, and not claim that there are no tasks.
test('the tasks of a computer that sleeps are not said to be none', async () => {
  drawOver(list(machine('studio', { name: 'studio', state: 'asleep' })), <TasksScreen />)
  await screen.findByText('Not answering: studio')
  expect(screen.getByText('The machine did not answer.')).toBeTruthy()
  expect(screen.queryByText(/^No tasks yet/)).toBeNull()
})
