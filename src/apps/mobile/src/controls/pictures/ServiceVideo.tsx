/*
 * Plays a video straight from its address, or first copies it into the cache when the player could
 * not authorise itself. In the second case a press sets `wish`, an effect fetches the file piece
 * by piece, and the finished copy's address replaces the button with a player. One abort signal
 * owns both the request and the cached file, so ending it cleans up both.
 */
import { type ComponentProps, useEffect, useState } from 'react'
import { Platform, StyleSheet, View } from 'react-native'
import { useT } from '../../languages/useT'
import { openCacheFile } from '../../platform/files/files'
import { http } from '../../platform/http'
import { Video } from '../../platform/media/video'
import { randomId } from '../../platform/random'
import { logFailure } from '../../service/failure'
import { useTheme } from '../../theme/useTheme'
import { Button } from '../Button'
import { Hint } from '../Txt'

type Props = Pick<ComponentProps<typeof Video>, 'uri' | 'headers' | 'label' | 'style'>

/**
 * A video that may lie at the service. Android's player sends none of the app's cookies: without a token in
 * `headers` the app fetches the file itself, once the person asks for it.
 */
export function ServiceVideo(props: Props) {
  // A local address, such as a file just recorded, does not match and plays directly.
  const needsCookies = Platform.OS !== 'web' && !props.headers && /^https?:/.test(props.uri)
  // The key mounts a fresh component for another address, so no copy or failure of the former one
  // carries over.
  return needsCookies ? <FetchedVideo key={props.uri} {...props} /> : <Video {...props} />
}

/** Gives the address of the copy, which stays until `signal` aborts. */
async function fetchIntoCache(uri: string, signal: AbortSignal): Promise<string> {
  const answer = await http(uri, { signal })
  // An answer such as 503 does not reject by itself; thrown here, it takes the same path as a lost
  // connection.
  if (signal.aborted || !answer.ok || !answer.body) throw new Error(`HTTP ${answer.status}`)
  const cached = openCacheFile(`video-${randomId()}`)
  // Registered before the first read, so that an abort halfway discards the partial file too.
  signal.addEventListener('abort', cached.discard)
  const body = answer.body.getReader()
  for (let piece = await body.read(); !piece.done && !signal.aborted; piece = await body.read()) {
    cached.append(piece.value)
  }
  return cached.finish(answer.headers.get('content-type') ?? '').uri
}

function FetchedVideo({ uri, label, style }: Props) {
  const t = useT()
  const theme = useTheme()
  const [wish, setWish] = useState<'none' | 'wanted' | 'failed'>('none')
  const [copy, setCopy] = useState<string | null>(null)

  useEffect(() => {
    if (wish !== 'wanted') return
    const wanted = new AbortController()
    fetchIntoCache(uri, wanted.signal).then(setCopy, (failure) => {
      // An abort can reject the fetch as well, but then nobody waits for it and it is no failure
      // to show.
      if (wanted.signal.aborted) return
      logFailure('video', failure)
      setWish('failed')
    })
    // Success leaves `wish` at "wanted", so the copy lives until the view goes. A failure changes
    // `wish`, which runs this and discards what was written; the next press then starts with a new
    // signal.
    return () => wanted.abort()
  }, [uri, wish])

  if (copy) return <Video autoplay uri={copy} label={label} style={style} />
  return (
    <View style={[styles.cover, { backgroundColor: theme.bg2 }, style]}>
      {wish === 'failed' && <Hint role="alert">{t('playback.unavailable')}</Hint>}
      <Button label={t('playback.watch')} loading={wish === 'wanted'} onPress={() => setWish('wanted')} />
    </View>
  )
}

const styles = StyleSheet.create({ cover: { alignItems: 'center', justifyContent: 'center', gap: 8 } })
