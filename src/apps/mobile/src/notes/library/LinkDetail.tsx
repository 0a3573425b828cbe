import { type SavedLink, type SavedLinkFile, savedLinkFilePath } from '@corvane/core/capture/savedLinks'
import { bearer } from '@corvane/core/http'
import { useEffect, useEffectEvent } from 'react'
import { Image, Platform, StyleSheet } from 'react-native'
import { useStore } from 'zustand'
import { Button } from '../../controls/Button'
import { Field } from '../../controls/inputs/Field'
import { ServiceVideo } from '../../controls/pictures/ServiceVideo'
import { Heading, Hint, Txt } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { openOutside } from '../../platform/links'
import { logFailure } from '../../service/failure'
import { APP_BASE_URL } from '../../service/origins'
import { useTyped } from '../../session/typed'
import { Action, Actions } from '../Action'
import { Panel } from '../Panel'
import type { Collection } from './collection'
import { statusText } from './libraryRows'

interface LinkDetailProps {
  link: SavedLink
  token: string | null
  collection: Collection
  onClose(): void
}

/** The service's copy of a link, and the person's own tags and note on it. */
export function LinkDetail({ link, token, collection, onClose }: LinkDetailProps) {
  const t = useT()
  const { busy, progress } = useStore(collection.store)
  const savedTags = link.tags.join(', ')
  const [tags, setTags] = useTyped(`tags of link ${link.id}`, savedTags)
  const [note, setNote] = useTyped(`note on link ${link.id}`, link.note)
  const forget = useEffectEvent((tagsThere: string, noteThere: string) => {
    if (tags === tagsThere) setTags(tagsThere)
    if (note === noteThere) setNote(noteThere)
  })
  // What the service has by now is no change any more. Kept on, it would hide what another device writes next.
  useEffect(() => forget(savedTags, link.note), [savedTags, link.note])
  const save = () => {
    const written = tags.split(',').flatMap((tag) => tag.trim() || [])
    // As the service will give them back: what is typed from here on differs, and stays.
    setTags(written.join(', '))
    void collection.annotate(link.id, written, note)
  }
  const isFetching = link.status === 'queued' || link.status === 'capturing'
  return (
    <>
      <Actions>
        <Action label={t('library.back')} onPress={onClose} />
      </Actions>
      <Panel>
        <Heading selectable size={18} line={25}>
          {link.title || link.url}
        </Heading>
        <Hint>{statusText(link, t)}</Hint>
        {link.error && <Hint color="warn">{link.error}</Hint>}
        <Actions>
          <Action
            label={t('library.openOriginal')}
            // Another scheme could start any app of the phone, or a script in the page.
            disabled={!/^https?:\/\//i.test(link.url)}
            onPress={() => openOutside(link.url).catch((failure) => logFailure('library', failure))}
          />
        </Actions>
        {link.text ? (
          <Txt selectable size={14.5} line={22} color="ink1">
            {link.text}
          </Txt>
        ) : null}
      </Panel>
      {link.files.map((file) => (
        <Panel key={file.id}>
          <Preview linkId={link.id} file={file} token={token} />
          <Actions>
            <Action
              label={t('library.download', { name: file.name })}
              disabled={busy}
              onPress={() => collection.download(link.id, file)}
            />
          </Actions>
        </Panel>
      ))}
      {progress !== null && <Hint>{t('library.downloading', { percent: Math.round(progress * 100) })}</Hint>}
      <Field
        label={t('library.tags')}
        placeholder={t('library.tagsPlaceholder')}
        autoCapitalize="none"
        value={tags}
        onChangeText={setTags}
      />
      <Field
        multiline
        label={t('library.noteOnLink')}
        placeholder={t('library.notePlaceholder')}
        value={note}
        onChangeText={setNote}
      />
      <Button
        variant="primary"
        label={t('library.saveTags')}
        disabled={busy}
        onPress={save}
        style={styles.wide}
      />
      <Button
        label={t('library.retry')}
        disabled={busy || isFetching}
        onPress={() => collection.fetchAgain(link.id)}
      />
    </>
  )
}

function Preview({ linkId, file, token }: { linkId: string; file: SavedLinkFile; token: string | null }) {
  const source = {
    uri: APP_BASE_URL + savedLinkFilePath(linkId, file.id),
    headers: token ? bearer(token) : undefined,
  }
  // On Android an `Image` draws no SVG: it would leave a blank.
  if (Platform.OS !== 'web' && file.mime.startsWith('image/svg')) return null
  // On Android an `Image` sends headers only when it is given a list of sources; in a browser it takes no list.
  if (file.mime.startsWith('image/'))
    return (
      <Image
        source={Platform.OS === 'web' ? source : [source]}
        aria-label={file.name}
        resizeMode="contain"
        style={styles.preview}
      />
    )
  return file.mime.startsWith('video/') ? (
    <ServiceVideo {...source} label={file.name} style={styles.preview} />
  ) : null
}

const styles = StyleSheet.create({
  preview: { width: '100%', height: 240 },
  wide: { alignSelf: 'stretch' },
})
