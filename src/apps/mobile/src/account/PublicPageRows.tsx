/*
 * Shows a public page as two rows: one with the handle and its live or draft state, one that
 * copies the address. The page comes from useMyPage and stays folded away while that is null.
 * Pressing the second row copies the full url and switches its title only once the copy has
 * succeeded.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ListItem } from '../controls/cards/ListItem'
import { Unfold } from '../controls/motion/Unfold'
import { useT } from '../languages/useT'
import { copyText } from '../platform/clipboard'
import { logFailure } from '../service/failure'
import { type MyPage, useMyPage } from './myPage'

/** The person's public page and its address, once they are known. */
export function PublicPageRows() {
  const page = useMyPage()
  return <Unfold open={page !== null}>{page && <Rows page={page} />}</Unfold>
}

function Rows({ page: { handle, published, url } }: { page: MyPage }) {
  const t = useT()
  const [copied, setCopied] = useState(false)
  const copy = () => {
    // A failed copy is logged and leaves the title alone, so the row never claims a copy that did
    // not happen.
    copyText(url).then(
      () => setCopied(true),
      (failure) => logFailure('profile', failure),
    )
  }
  return (
    <View style={styles.rows}>
      <ListItem
        title={`@${handle}`}
        subtitle={t(published ? 'profile.pageLive' : 'profile.pageDraft')}
        leading="link"
        tone={published ? 'pos' : 'neutral'}
      />
      <ListItem
        title={t(copied ? 'profile.pageCopied' : 'profile.pageCopy')}
        subtitle={published ? url.replace(/^[a-z]+:\/\//, '') : t('profile.pageCopyHint')}
        leading="link"
        onPress={copy}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  rows: { gap: 10, paddingTop: 10 },
})
