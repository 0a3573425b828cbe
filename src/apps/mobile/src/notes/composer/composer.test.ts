/*
 * Tests the note composer through its store, the stored drafts and the files left behind, with
 * fakes for the device, the service and the session. Most tests ask whether words or an original
 * survive a failed write, a lost answer or a second composer. All composers here belong to one
 * owner and so share one stored draft. The fakes can hold or fail a call, which lets a test place
 * another step in the middle of a write or an upload.
 */
import { waitFor } from '@testing-library/react-native'
import { useFilming } from '../../filming/filming'
import { t } from '../../languages/useT'
import { ensurePermission } from '../../permissions/permissions'
import { pickDocument } from '../../platform/media/pickers'
import { setAppActive } from '../../testing/fakeActivity'
import { fakeAudio } from '../../testing/fakeAudio'
import { fakeFiles } from '../../testing/fakeFiles'
import { signInAs, signOutNow } from '../../testing/fakePerson'
import { fakeService } from '../../testing/fakeService'
import { fakeDocuments } from '../../testing/fakeStores'
import { listLocalNotes, NOTE_LIMIT, readDraft, saveLocalNote, writeDraft } from '../noteFiles'
import { type Composer, createComposer } from './composer'

jest.mock('../../permissions/permissions', () => ({ ensurePermission: jest.fn() }))
// The camera is not drawn here, and on a busy computer its modules take minutes to load.
jest.mock('../../filming/FilmingScreen', () => ({}))

const ANNA = 'anna@example.com'
/**
 * The owner is percent-encoded in the file name, with `@` as `%40`.
 */
const DRAFT_FILE = 'note-drafts/anna%40example.com.json'
/**
 * Counts only the app's own copies of originals: the sources `picked` and `clip` lie outside
 * `documents/`.
 */
const copies = () => [...fakeFiles.keys()].filter((uri) => uri.startsWith('documents/'))

const opened: (() => void)[] = []
afterEach(() => {
  // `splice(0)` empties the list as it hands it over, so that no composer is closed again after a
  // later test. One that a test has closed itself is closed a second time here, which `close` has
  // to bear.
  for (const close of opened.splice(0)) close()
})

/**
 * Resolves once the stored draft is loaded, so a test can edit at once. `state` reads the store
 * afresh at each call.
 */
async function open() {
  const saved = jest.fn()
  const composer = createComposer({
    owner: ANNA,
    local: false,
    t: (key) => t(key, 'en'),
    onSavedToCloud: saved,
  })
  const close = composer.open()
  opened.push(close)
  const state = composer.store.getState
  await waitFor(() => expect(state().loaded).toBe(true))
  return { ...composer, state, close, saved }
}

/** Begins to save a note to the Library. The returned function lets the service answer, and waits for the end. */
function beginSaving({ saveToCloud }: Composer) {
  // The hold must be in place before the save starts, or the request would not wait.
  const answer = fakeService.hold('PUT /api/notes')
  const saving = saveToCloud()
  return () => {
    // Echoes the first request of the test. That also suits a second save, as long as it sends the
    // same note again.
    answer({ body: { note: { ...(fakeService.sent()[0]!.body as object), updatedAt: 1 } } })
    return saving
  }
}

/** The ids under which notes were sent, oldest first. */
const sentNodes = () => fakeService.sent().map(({ body }) => (body as { node: string }).node)

/**
 * The size is used both for the bytes and for what the picker reports. The name has Cyrillic
 * letters and a space, to show how the copy is renamed.
 */
function pickFile(composer: Composer, size = 3) {
  fakeFiles.set('picked', new Uint8Array(size))
  const file = { uri: 'picked', name: 'чай 1.pdf', mimeType: null, size }
  jest.mocked(pickDocument).mockResolvedValueOnce(file)
  return composer.pick('document')
}

beforeEach(() => {
  signInAs()
  jest.mocked(ensurePermission).mockResolvedValue(true)
})

test('what was typed just before leaving is there for the next composer', async () => {
  const first = await open()
  // From here on the writes hang, so all three edits are unfinished when the first composer
  // closes.
  const finishWrites = fakeDocuments.hold('write')
  for (const text of ['t', 'te', 'tea']) void first.edit({ text })
  expect(first.state().status).toBe('note.savingDraft')
  first.close()
  // Not awaited yet: loading may depend on the writes that are still held, and the test would then
  // wait for itself.
  const second = open()
  finishWrites()
  expect((await second).state().draft.text).toBe('tea')
})

test('a composer beneath another does not bring its older draft back', async () => {
  const beneath = await open()
  await beneath.edit({ text: 'tea' })
  const above = await open()
  await above.edit({ text: 'tea and milk' })
  above.close()
  // The composer beneath last typed `tea` and now changes only the title. The text must come from
  // what the one above has stored.
  await beneath.edit({ title: 'Shop' })
  expect(await readDraft(ANNA)).toMatchObject({ title: 'Shop', text: 'tea and milk' })

  // A third composer turns the shared draft into a local note, and the one beneath has to notice:
  // its field empties and the note appears in its list.
  await (await open()).saveOnDevice()
  await waitFor(() =>
    expect(beneath.state()).toMatchObject({ draft: { text: '' }, localNotes: [{ title: 'Shop' }] }),
  )
})

test('a draft that another tab has written on is there when the person comes back to this one', async () => {
  const { edit, state } = await open()
  await edit({ text: 'tea' })
  const { id } = state().draft
  setAppActive(false)
  // Plays the other tab by writing past the composer. The id is the same, so this is the same
  // draft grown longer.
  await writeDraft(ANNA, { id, title: '', text: 'tea and milk' })
  setAppActive(true)
  await waitFor(() => expect(state().draft.text).toBe('tea and milk'))
  await edit({ title: 'Shop' })
  expect(await readDraft(ANNA)).toMatchObject({ title: 'Shop', text: 'tea and milk' })
})

test('a damaged note hides no other, and a damaged draft is not written over', async () => {
  await saveLocalNote(ANNA, { id: '1', title: '', text: 'good' })
  // Decoded once, the name reads `local:anna%40example.com:2`: the owner is encoded within the key
  // and the key once more, hence `%2540`.
  fakeDocuments.kept.set('note-drafts/local%3Aanna%2540example.com%3A2.json', '{')
  fakeDocuments.kept.set(DRAFT_FILE, '{"text":"half')
  const { state, edit } = await open()
  await edit({ text: 'new' })
  expect(state()).toMatchObject({ localNotes: [{ id: '1' }], error: t('note.err.load', 'en') })
  // Searches all stored values and not one key: the damaged text may be moved, but must not be
  // lost.
  expect([...fakeDocuments.kept.values()]).toContain('{"text":"half')
})

test('a stored draft that cannot be read waits until it can, and is a note then', async () => {
  await writeDraft(ANNA, { id: '1', title: '', text: 'tea' })
  fakeDocuments.failing.add('read')
  const { state, edit } = await open()
  // The composer opens although it could not read the draft. This edit must not be stored, as it
  // would replace a text that nobody has seen.
  await edit({ text: 'm' })
  expect(state().error).toBe(t('note.err.draft', 'en'))
  fakeDocuments.failing.clear()
  await edit({ text: 'milk' })
  // Once reading works, the new words become the draft and the unread one is kept as a local note
  // under its old id.
  expect([await readDraft(ANNA), ...(await listLocalNotes(ANNA))]).toMatchObject([
    { text: 'milk' },
    { id: '1', text: 'tea' },
  ])
})

test('an original gives the draft a new id, and so does dropping it', async () => {
  const composer = await open()
  const ids = new Set([composer.state().draft.id])
  await pickFile(composer, NOTE_LIMIT)
  ids.add(composer.state().draft.id)
  // The three letters of `чай` and the space each become an underscore, which makes `____1.pdf`.
  // An original of exactly NOTE_LIMIT bytes is still accepted.
  expect(copies()).toEqual([expect.stringMatching(/-____1\.pdf$/)])
  await composer.dropAttachment()
  // Three ids: the first one, one with the original and one after dropping it. Only the app's copy
  // is deleted, while the picked source stays.
  expect([ids.add(composer.state().draft.id).size, [...fakeFiles.keys()]]).toEqual([3, ['picked']])
})

// The two sizes just outside the accepted range: an empty file and one byte too many.
test.each([0, NOTE_LIMIT + 1])('an original of %i bytes is refused', async (size) => {
  const composer = await open()
  await pickFile(composer, size)
  expect([composer.state().error, copies()]).toEqual([expect.stringContaining('15,8 МБ'), []])
})

test('an original stays while the stored draft still names it, and no longer', async () => {
  const composer = await open()
  await pickFile(composer)
  // The second original is copied but the draft naming it is not stored. The stored draft still
  // names the first copy, so both must stay, which makes two.
  fakeDocuments.failing.add('write')
  await pickFile(composer)
  expect([composer.state().error, copies().length]).toEqual([t('note.err.draft', 'en'), 2])
  fakeDocuments.failing.clear()
  // This write succeeds and names the second original, so the first copy can go.
  await composer.edit({ text: 'tea' })
  expect(copies()).toEqual([composer.state().draft.attachment?.uri])
})

test('a film can be removed from a phone that it has filled', async () => {
  const composer = await open()
  await pickFile(composer)
  fakeDocuments.failing.add('write')
  // Deleting a file makes room, so writes work again from then on. The replacement serves one
  // call, and the `delete` inside it reaches the real method. The composer therefore has to delete
  // the film although the draft could not be written first.
  jest.spyOn(fakeFiles, 'delete').mockImplementationOnce((uri) => {
    fakeDocuments.failing.clear()
    return fakeFiles.delete(uri)
  })
  await composer.dropAttachment()
  expect([composer.state().error, copies()]).toEqual(['', []])
  expect((await readDraft(ANNA))?.attachment).toBeUndefined()
})

test('opening a local note keeps the draft, also when that is a newer version of the same note', async () => {
  const composer = await open()
  await pickFile(composer)
  const { id } = composer.state().draft
  await composer.saveOnDevice()
  await composer.edit({ title: 'only a title' })
  // The draft with only a title would be lost here, so it has to become a note of its own before
  // the other one opens.
  await composer.openLocalNote(id)
  await composer.edit({ text: 'more' })
  // The same note again, now with the unsaved `more` in the draft: the stored version must not
  // replace it.
  await composer.openLocalNote(id)
  expect(composer.state().draft).toMatchObject({ id, text: 'more' })
  await composer.saveOnDevice()
  const notes = await listLocalNotes(ANNA)
  expect(notes).toMatchObject([{ id, text: 'more' }, { title: 'only a title' }])
  expect(copies()).toEqual([notes[0]!.attachment!.uri])
})

// The last column lists the notes expected besides the stored one. A draft with blank text adds
// nothing to it unless its title differs, and is then kept as a separate note.
test.each([
  ['the same title', {}, []],
  ['another title', { title: 'Groceries' }, [{ title: 'Groceries' }]],
])('a stored note keeps its text when the draft has lost it, with %s', async (_, change, more) => {
  const note = { id: '1', title: 'Shop', text: 'tea' }
  await saveLocalNote(ANNA, note)
  const composer = await open()
  await waitFor(() => expect(composer.state().localNotes).toEqual([note]))
  await composer.openLocalNote('1')
  await composer.edit({ text: ' ', ...change })
  await composer.openLocalNote('1')
  expect(composer.state().draft).toMatchObject(note)
  expect(await listLocalNotes(ANNA)).toMatchObject([note, ...more])
})

test('a draft that the device refuses to keep as a note stays, and its original with it', async () => {
  const composer = await open()
  await composer.edit({ text: 'tea' })
  await pickFile(composer)
  fakeDocuments.failing.add('write')
  await composer.saveOnDevice()
  // Writes began to fail only after the draft had been stored, so the status may still say that it
  // is saved.
  expect(composer.state()).toMatchObject({ error: t('note.err.save', 'en'), status: 'note.draftSaved' })
  expect(copies()).toEqual([composer.state().draft.attachment?.uri])
})

test('a round video stays in the draft until the service answers with its note', async () => {
  const composer = await open()
  fakeFiles.set('clip', new Uint8Array(3))
  // Awaited only after `end`, because picking lasts as long as the filming does.
  const picking = composer.pick('circle')
  await waitFor(() => expect(useFilming.getState()).toMatchObject({ round: true, maxBytes: NOTE_LIMIT }))
  useFilming.getState()?.end({ uri: 'clip', mime: 'video/mp4' })
  await picking
  // Two answers in turn: the first succeeds but holds no note, so it must count as a failed save
  // and the video stays. Only the second lets the copy be deleted.
  fakeService.on('POST /api/note-sources', { body: {} }, { body: { note: { project: 'p', node: 'n' } } })
  await composer.saveToCloud()
  expect([composer.state().error, copies().length]).toEqual([t('note.err.save', 'en'), 1])
  await composer.saveToCloud()
  expect((fakeService.sent()[1]!.body as FormData).get('presentation')).toBe('circle')
  expect([copies(), composer.saved.mock.calls.length]).toEqual([[], 1])
})

test('a film stays in the draft when the session ends meanwhile', async () => {
  const composer = await open()
  fakeFiles.set('clip', new Uint8Array(3))
  const picking = composer.pick('video')
  await waitFor(() => expect(useFilming.getState()).not.toBeNull())
  // The session ends and the screen closes before the film is handed over, yet it must still reach
  // the draft of the person who began it.
  signOutNow()
  composer.close()
  useFilming.getState()?.end({ uri: 'clip', mime: 'video/mp4' })
  await picking
  expect((await readDraft(ANNA))?.attachment).toMatchObject({ uri: copies()[0], mime: 'video/mp4' })
})

test('a save without an answer gives up after 45 s and keeps the draft', async () => {
  const composer = await open()
  await composer.edit({ text: 'tea' })
  // Switched only now, so that opening and editing run on real time.
  jest.useFakeTimers()
  fakeService.hold('PUT /api/notes')
  // The save is called first, so its time limit is already running when the clock moves on by 45
  // s.
  await Promise.all([composer.saveToCloud(), jest.advanceTimersByTimeAsync(45_000)])
  jest.useRealTimers()
  expect(composer.state()).toMatchObject({ error: t('note.err.timeout', 'en'), draft: { text: 'tea' } })
})

test('a text whose answer is lost stays, and is saved once the service says that it has it', async () => {
  const composer = await open()
  await composer.edit({ text: 'tea' })
  const note = { project: 'personal', node: 'n', text: 'tea', updatedAt: 1 }
  // The first answer is lost, the second is a conflict that carries the note. Since the repeated
  // request equals the first, the conflict means that the text has arrived.
  fakeService.on('PUT /api/notes', 'offline', { status: 409, body: { note } })
  await composer.saveToCloud()
  expect(composer.state()).toMatchObject({ error: t('note.err.timeout', 'en'), draft: { text: 'tea' } })
  await composer.saveToCloud()
  const [first, second] = fakeService.sent('PUT /api/notes').map(({ body }) => body)
  expect(second).toEqual(first)
  expect([composer.state().draft.text, composer.saved.mock.calls.length]).toEqual(['', 1])
})

test('a full phone is not said to have kept a draft that it did not take', async () => {
  const composer = await open()
  await composer.edit({ text: 'tea' })
  fakeDocuments.failing.add('write')
  await composer.saveOnDevice()
  expect(composer.state()).toMatchObject({ error: t('note.err.save', 'en'), draft: { text: 'tea' } })
  // The earlier `tea` was stored before the writes failed, so only the note was reported as
  // unsaved. These words are not stored at all, and the error has to say so.
  await composer.edit({ text: 'tea and milk' })
  await composer.saveOnDevice()
  expect(composer.state()).toMatchObject({
    error: t('note.err.draft', 'en'),
    draft: { text: 'tea and milk' },
  })
})

test('a note that is saved after its person has left is not written over by the next one', async () => {
  const first = await open()
  await first.edit({ text: 'tea' })
  const finish = beginSaving(first)
  first.close()
  const next = await open()
  await next.edit({ text: 'coffee' })
  await finish()
  // The composer that saved is closed, so it must not call `onSavedToCloud` and move the person to
  // another screen.
  expect([(await readDraft(ANNA))?.text, first.saved.mock.calls]).toEqual(['coffee', []])
  await next.saveToCloud()
  const [tea, coffee] = sentNodes()
  // The service already has `tea` under the old id. Sending `coffee` under the same one would
  // write over it.
  expect(coffee).not.toBe(tea)
})

test('a note that is saved after its person has left and come back is no longer in the field', async () => {
  const first = await open()
  await first.edit({ text: 'tea' })
  const finish = beginSaving(first)
  first.close()
  const next = await open()
  await finish()
  // Nothing was typed after coming back, so the draft is still the note that was sent and is
  // emptied in both places.
  expect([next.state().draft.text, (await readDraft(ANNA))?.text]).toEqual(['', ''])
})

test('a note that was sent again after coming back is not written over either', async () => {
  const first = await open()
  await first.edit({ text: 'tea' })
  const finishFirst = beginSaving(first)
  first.close()
  const second = await open()
  // Sends the unchanged draft once more while the first upload is still open, hence under the same
  // id.
  const finishSecond = beginSaving(second)
  second.close()
  await finishFirst()
  const next = await open()
  await next.edit({ text: 'coffee' })
  await finishSecond()
  await next.saveToCloud()
  const [tea, again, coffee] = sentNodes()
  expect(again).toBe(tea)
  expect(coffee).not.toBe(tea)
})

test('words from the composer beneath outlast the upload of one that its person has left', async () => {
  const beneath = await open()
  const above = await open()
  await above.edit({ text: 'tea' })
  const finish = beginSaving(above)
  above.close()
  // The composer beneath was opened before `tea` was typed. Its words are newer than the upload
  // and must remain when that ends.
  await beneath.edit({ text: 'coffee' })
  await finish()
  expect([beneath.state().draft.text, (await readDraft(ANNA))?.text]).toEqual(['coffee', 'coffee'])
})

test('words from a second composer outlast the upload of the first', async () => {
  const first = await open()
  await first.edit({ text: 'tea' })
  const finish = beginSaving(first)
  await (await open()).edit({ text: 'tea and milk' })
  await finish()
  // The first composer is still open here, but the draft has moved on since its upload began. It
  // neither clears the draft nor leaves the screen.
  expect([(await readDraft(ANNA))?.text, first.saved.mock.calls]).toEqual(['tea and milk', []])
})

test('a refused camera shows the notice and no error', async () => {
  jest.mocked(ensurePermission).mockResolvedValue(false)
  const { pick, state } = await open()
  await pick('page')
  expect(state()).toMatchObject({ notice: 'camera', error: '', busy: false })
})

describe('a voice recording', () => {
  type Opened = Awaited<ReturnType<typeof open>>

  // Runs one recording from start to end, where `end` is whatever stops it. However it stops, the
  // microphone must be released, the audio mode put back and the composer no longer busy. Resolves
  // to the error shown.
  async function record(end: (composer: Opened) => unknown) {
    const composer = await open()
    fakeFiles.set('file:///cache/recording-1.m4a', new Uint8Array(3))
    // Awaited only after `end`: the promise lasts until the recording is over and dealt with.
    const recording = composer.recordVoice()
    await waitFor(() => expect(composer.state()).toMatchObject({ recordedSeconds: 0, busy: true }))
    end(composer)
    await recording
    expect([fakeAudio.recorders[0]!.holdsMicrophone, fakeAudio.mode.allowsRecording]).toEqual([false, false])
    expect(composer.state().busy).toBe(false)
    return composer.state().error
  }

  test.each<[string, (composer: Opened) => unknown]>([
    ['the button', (composer) => composer.stopRecording()],
    ['its time limit', () => fakeAudio.recorders[0]!.stop()],
    ['the background', () => setAppActive(false)],
    ['leaving the screen', (composer) => composer.close()],
    ['the end of the session', (composer) => [signOutNow(), composer.close()]],
  ])('ended by %s is attached once', async (_, end) => {
    await record(end)
    expect(copies()).toHaveLength(1)
    expect((await readDraft(ANNA))?.attachment?.uri).toBe(copies()[0])
  })

  test('that ends while the next note is being written is a note of its own', async () => {
    let next!: Promise<Opened>
    await record((composer) => {
      composer.close()
      // Opened before the recording has been dealt with, so the next composer is already there
      // when the file arrives. It has to become a local note and not the original of the new
      // draft.
      next = open()
    })
    await waitFor(async () =>
      expect((await next).state().localNotes).toMatchObject([{ attachment: { uri: copies()[0] } }]),
    )
    expect((await next).state().draft.attachment).toBeUndefined()
  })

  test('keeps the type in which a browser recorded it', async () => {
    await record((composer) => {
      fakeAudio.recorders[0]!.mime = 'audio/ogg'
      composer.stopRecording()
    })
    // The extension follows the recorder's type, although the recorded file itself ends in `.m4a`.
    const attachment = { mime: 'audio/ogg', name: expect.stringMatching(/^voice-\d+\.ogg$/) }
    expect((await readDraft(ANNA))?.attachment).toMatchObject(attachment)
  })

  test.each([
    ['refused', false, { notice: 'microphone', error: '' }],
    [
      'missing',
      () => Promise.reject(new DOMException('', 'NotFoundError')),
      { notice: null, error: t('note.err.noMicrophone', 'en') },
    ],
  ])('tells of a microphone that is %s', async (_, answer, shown) => {
    const { recordVoice, state } = await open()
    // The rejection is wrapped in a function so that it arises within its own test; made in the
    // table, it would be unhandled until then.
    fakeAudio.allowed = typeof answer === 'function' ? answer() : answer
    await recordVoice()
    expect(state()).toMatchObject({ ...shown, busy: false })
  })

  test.each([
    ['note.err.recording', () => fakeAudio.recorders[0]!.events.onError?.(new Error('busy'))],
    [
      'note.err.accountChanged',
      (composer: Opened) => {
        // Another person is signed in when the recording stops, so it may be attached to neither
        // of them.
        signInAs({ email: 'boris@example.com' })
        composer.stopRecording()
      },
    ],
  ] as const)('leaves nothing behind with %s', async (key, end) => {
    expect([await record(end), copies()]).toEqual([t(key, 'en'), []])
    // The recorder's own file has to go as well, besides the copies.
    expect(fakeAudio.files.size).toBe(0)
  })
})
