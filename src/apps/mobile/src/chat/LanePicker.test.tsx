/*
 * Drives the picker through both states of the phone pill, with no model on the phone and then
 * with one. The first press may open the download page but must leave the target at `auto`.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { router } from 'expo-router'
import { getChatExecution, useChatExecution } from '../chatTarget/chatExecution'
import { refreshLocalModels } from '../models/localLLM'
import { draw } from '../testing/draw'
import { phoneWrites, settled } from '../testing/fakeChat'
import { LanePicker } from './LanePicker'

test('the phone pill leads to the download, and once a model is there moves the chat to it', async () => {
  draw(<LanePicker />)
  await act(() => settled())
  fireEvent.press(screen.getByText('On this phone · get a model'))
  expect(router.push).toHaveBeenCalledWith('/local-models')
  expect(getChatExecution().target).toBe('auto')

  await act(async () => {
    await phoneWrites()
    await refreshLocalModels()
    // The chosen id is not among the installed ones, so the press must fall back to the installed
    // model and store its id as well as the target.
    useChatExecution.setState({ phoneModel: 'not-here' })
  })
  await act(async () => fireEvent.press(screen.getByText('On this phone · Qwen 3B')))
  expect(getChatExecution()).toMatchObject({ target: 'phone', phoneModel: 'qwen-3b-q4' })
})
