/*
 * Pins what the entries export: how many names, which one they share, and that a setting changed
 * later is seen through them.
 */
import { setPublicSite } from './account/publicPage'
import * as bridge from './bridge'
import * as core from './index'
import * as protocol from './protocol'
import { setStunServers } from './talk/iceServers'

test('no name is lost from an entry, and no helper slips into one', () => {
  // Adding or dropping an export changes this count, so the number has to move with it.
  expect(Object.keys(core).filter((name) => !(name in bridge))).toHaveLength(721)
  expect(core).toMatchObject({ ...bridge })
  expect(Object.keys(protocol)).toHaveLength(294)
})

test('the entries share one name, and each means its own cards by it', () => {
  expect(Object.keys(protocol).filter((name) => name in core)).toEqual(['CARD_KINDS'])
  expect(core.CARD_KINDS).toContain('ticket')
  expect(protocol.CARD_KINDS).toContain('mcp-ui')
})

test('a setting that is made after the entries have loaded shows through them', () => {
  setPublicSite('https://pages.example')
  setStunServers(['stun:own.example:3478'])
  // An import is a live binding, so this reads the new value; a copy made at load would still hold
  // the old one.
  expect([core.PUBLIC_SITE, core.publicPageUrl('ann')]).toEqual([
    'https://pages.example',
    'https://pages.example/@ann',
  ])
  expect(protocol.DEFAULT_ICE_SERVERS).toEqual([{ urls: 'stun:own.example:3478' }])
})

test('every tool of the registry has its name constant, and a declaration constant is the very same record', () => {
  const offered = new Map<string, unknown>(Object.entries(protocol))
  for (const [name, declaration] of Object.entries(protocol.CLIENT_TOOLS)) {
    expect(offered.get(name.toUpperCase())).toBe(name)
    // A tool without a `_TOOL` constant passes; where there is one, `toBe` demands the same
    // object, not an equal one.
    expect(offered.get(`${name.toUpperCase()}_TOOL`) ?? declaration).toBe(declaration)
  }
})
