/*
 * Checks the texts that are written in one place and read back in another: call notices and guest
 * cookies go through their writer and then their parser, and guest names are checked for what is
 * left of odd input.
 */
import { callEndedNotice, MISSED_CALL_NOTICE, parseCallNotice, roomCallNotice } from './callNotice'
import {
  cleanGuestName,
  formatGuestCookie,
  guestDisplayName,
  guestFallbackName,
  newGuestId,
  parseGuestCookie,
} from './guests'

// The last text lacks the space after the mark, so it matches no notice and stays an ordinary
// message.
test.each([
  [callEndedNotice(400), { kind: 'ended', duration: '1 sec' }],
  [callEndedNotice(59_400), { kind: 'ended', duration: '59 sec' }],
  [callEndedNotice(59_500), { kind: 'ended', duration: '1 min' }],
  [callEndedNotice(150_000), { kind: 'ended', duration: '3 min' }],
  [MISSED_CALL_NOTICE, { kind: 'missed' }],
  [roomCallNotice('ab23'), { kind: 'room', roomId: 'ab23' }],
  [roomCallNotice('ab-23'), null],
  ['☎Missed call', null],
])('the message "%s" is the notice %j', (text, notice) => {
  expect(parseCallNotice(text)).toEqual(notice)
})

const id = newGuestId()

// `encodeURIComponent` escapes ";" but not ".", so the parser has to join the name's parts again
// after splitting at the dots.
test.each([
  [
    'a name with dots and signs',
    `a=b; crv.guest=${formatGuestCookie({ id, name: 'Dr. Ö;=' })}`,
    { id, name: 'Dr. Ö;=' },
  ],
  ['no name', `crv.guest=${id}`, { id, name: '' }],
  ['a name that does not decode', `crv.guest=${id}.%E0`, { id, name: '' }],
  ['a bad id before a good one', `crv.guest=XYZ.Ann; crv.guest=${id}.Ann`, null],
  ['nothing', '', null],
])('a guest cookie with %s', (_name, header, guest) => {
  expect(parseGuestCookie(header)).toEqual(guest)
})

test('a guest always has a name that can be shown and sent', () => {
  expect([0, -3, Number.NaN, 2.9].map(guestFallbackName)).toEqual([
    'Guest 1',
    'Guest 1',
    'Guest 1',
    'Guest 2',
  ])
  expect([guestDisplayName(' Ann \n Lee '), guestDisplayName(7)]).toEqual(['Ann Lee (guest)', 'Guest 1'])
  // The emoji takes two UTF-16 units, so the cut at 40 would keep half of it; that half is dropped
  // too.
  expect(cleanGuestName(`${'a'.repeat(39)}😀`)).toBe('a'.repeat(39))
})
