/*
 * Checks the requests and errors of the disk and of the recent tabs, two modules that take the
 * same options. Tables cover the plain calls and their failures; uploads and item addresses have
 * tests of their own, as they depend on the file's type and on how names are encoded.
 */
import type { Transport } from '../bridge'
import { testCalls, testOutcomes } from '../callTable'
import { fakePeer } from '../fakePeer'
import { diskItemUrl, listDiskItems, restoreDiskItem, trashDiskItem, uploadDiskItem } from './disk'
import { forgetRecentTab, listRecentTabs, syncRecentTabs } from './recentTabs'

const HUB = 'https://hub.example'
/**
 * The base ends in two slashes on purpose: the expected addresses hold only if these are cut off.
 */
const at = (fetchImpl: Transport) => ({ base: `${HUB}//`, token: 't', fetchImpl })

testCalls({ base: HUB, token: 't', cookies: true }, [
  ['GET /api/disk', (via) => listDiskItems(at(via))],
  ['DELETE /api/disk/a%2Fb', (via) => trashDiskItem('a/b', at(via)), { gives: undefined }],
  ['POST /api/disk/a/restore', (via) => restoreDiskItem('a', at(via))],
])
// The options carry the token `t`, but this table expects none, only cookies. Without a path, the
// last call names the project alone.
testCalls({ base: HUB, token: '', cookies: true }, [
  ['GET /api/recent-tabs?project=a%20b', (via) => listRecentTabs('a b', at(via)), { gives: [] }],
  [
    'POST /api/recent-tabs',
    (via) => syncRecentTabs('p', [1], at(via)),
    { sends: { project: 'p', tabs: [1] }, answer: { body: { tabs: [2] } }, gives: [2] },
  ],
  [
    'DELETE /api/recent-tabs?project=p&path=a%2Fb',
    (via) => forgetRecentTab('p', 'a/b', at(via)),
    { gives: undefined },
  ],
  [
    'DELETE /api/recent-tabs?project=p',
    (via) => forgetRecentTab('p', undefined, at(via)),
    { gives: undefined },
  ],
])
// A text from the service wins, as with `full`; without one, the message is made from the status.
testOutcomes('the disk', (via) => listDiskItems(at(via)), [
  ['offline', { fails: 'Corvane Disk is unreachable — check the API base in Settings' }],
  [{ status: 413, body: { error: 'full' } }, { fails: 'full' }],
  [{ status: 403 }, { fails: 'Corvane Disk 403 Forbidden' }],
])
// The two failures differ in `name`, so a caller can tell them apart without reading the message.
testOutcomes('recent tabs', (via) => listRecentTabs('p', at(via)), [
  [
    'offline',
    {
      fails: {
        name: 'RecentTabsOffline',
        message: 'recent tabs storage is unreachable: Network request failed',
      },
    },
  ],
  [
    { status: 403 },
    { fails: { name: 'RecentTabsRefused', detail: '', message: 'recent tabs request refused with 403' } },
  ],
])

// A file of unknown type has an empty `type`, which must not go out as an empty header.
test.each([
  ['image/png', 'image/png'],
  ['', 'application/octet-stream'],
])('a file of the type "%s" goes up as %s', async (type, sentAs) => {
  const { transport, sent } = fakePeer({ body: { id: 'i' } })
  const file = new File(['x'], 'a b.png', { type })
  await uploadDiskItem(file, at(transport))
  expect(sent).toMatchObject([
    { line: `POST ${HUB}/api/disk?name=a%20b.png`, headers: { 'content-type': sentAs } },
  ])
  // `toBe` asks for the very same object: the file is the body, with no form around it.
  expect(sent[0]?.body).toBe(file)
})

test('an item has an address below the base', () =>
  expect(diskItemUrl('a b', { base: `${HUB}//` })).toBe(`${HUB}/api/disk/a%20b`))
