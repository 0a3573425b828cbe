/*
 * Shows the draft's original with a button to drop it, or else the ways to get one. Everything is
 * read from the composer's store, and each button calls the composer, whose changes to the store
 * bring the next view. A document can be picked in any mode; the other ways depend on the mode.
 */
import { useStore } from 'zustand'
import { Button } from '../../controls/Button'
import { Caption, Txt } from '../../controls/Txt'
import { type StringKey, useT } from '../../languages/useT'
import { Action, Actions } from '../Action'
import { NotePlayback } from '../media/NotePlayback'
import { Panel } from '../Panel'
import type { Composer } from './composer'
import type { Way } from './pickOriginal'

/**
 * A mode without an entry, such as `text`, offers the document button alone. `voice` stands apart
 * from the other ways because it is recorded by `recordVoice` and not fetched by `pick`.
 */
const WAYS_OF_MODE = new Map<string, [Way | 'voice', StringKey][]>([
  [
    'photo',
    [
      ['page', 'note.shoot'],
      ['photo', 'note.fromPhotos'],
    ],
  ],
  ['audio', [['voice', 'note.recordVoice']]],
  ['circle', [['circle', 'note.recordCircle']]],
  ['video', [['video', 'note.recordVideo']]],
])

/** The draft's original, or the ways to get one in this mode. */
export function OriginalControls({ composer, mode }: { composer: Composer; mode: string }) {
  const t = useT()
  const attachment = useStore(composer.store, ({ draft }) => draft.attachment)
  const isLocked = useStore(composer.store, ({ busy, loaded }) => busy || !loaded)
  const seconds = useStore(composer.store, ({ recordedSeconds }) => recordedSeconds)

  if (attachment) {
    return (
      <Panel>
        <NotePlayback attachment={attachment} />
        <Caption color="ink2">{attachment.name}</Caption>
        <Actions>
          <Action label={t('note.dropAttachment')} disabled={isLocked} onPress={composer.dropAttachment} />
        </Actions>
      </Panel>
    )
  }
  // Compared with null because a recording starts at 0 seconds. The composer is busy while it
  // records, which locks the other buttons, so the stop button must not take `isLocked`.
  const ways = seconds === null ? (WAYS_OF_MODE.get(mode) ?? []) : []
  return (
    <>
      <Button label={t('note.pickDocument')} disabled={isLocked} onPress={() => composer.pick('document')} />
      {ways.map(([way, label]) => (
        <Button
          key={way}
          label={t(label)}
          disabled={isLocked}
          onPress={() => (way === 'voice' ? composer.recordVoice() : composer.pick(way))}
        />
      ))}
      {seconds !== null && (
        <Panel>
          <Txt font="semibold" size={16} color="neg" align="center">
            {t('note.recording', { sec: seconds })}
          </Txt>
          <Button label={t('note.stop')} onPress={composer.stopRecording} />
        </Panel>
      )}
    </>
  )
}
