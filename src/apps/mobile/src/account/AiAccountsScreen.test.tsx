/*
 * Draws the screen over a faked service and checks what is shown for pairs of answers from the
 * machine list and the vault. A vault that fails does not hide the tools found on a computer,
 * while a refused or failed machine list decides the whole screen.
 */
import { screen } from '@testing-library/react-native'
import { draw } from '../testing/draw'
import { signInAs } from '../testing/fakePerson'
import { fakeService } from '../testing/fakeService'
import { AiAccountsScreen } from './AiAccountsScreen'

const NODES = { body: { devices: [{ id: 'a', name: 'Studio', providers: { codex: { installed: true } } }] } }
/**
 * The first item has no label, and the key after it must still be found.
 */
const VAULT = { body: { items: [{}, { label: 'AI key (xai)' }] } }

test.each([
  [NODES, VAULT, 'xAI key'],
  [NODES, { status: 401 }, 'Codex · Studio'],
  [NODES, 'offline', 'Codex · Studio'],
  [{ status: 401 }, VAULT, /^Sign in to see/],
  [{ status: 500 }, VAULT, /^Could not read the list/],
  [new Response('<html>'), { status: 500 }, /^Nothing yet/],
] as const)('machines %j and vault %j', async (nodes, vault, shown) => {
  fakeService.on('/api/nodes', nodes)
  fakeService.on('/api/vault/items?kind=secret', vault)
  signInAs()
  draw(<AiAccountsScreen />)
  await screen.findByText(shown)
})
