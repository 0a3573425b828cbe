/*
 * Shows the Library of whoever is signed in, or a sign-in gate when there is no owner. The
 * collection opened for that owner holds the links, notes and waiting links, and the screen reads
 * them from its store. Search text, filter and the selected id are state of the screen, from which
 * each render works out the rows or the open link. The collection is watched only while the screen
 * is both focused and active.
 */
import { router, useIsFocused } from 'expo-router'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useStore } from 'zustand'
import { ErrorLine } from '../../capture/Outcome'
import { Button } from '../../controls/Button'
import { Screen } from '../../controls/frame/Screen'
import { Field } from '../../controls/inputs/Field'
import { EmptyState } from '../../controls/Loaded'
import { Spinner } from '../../controls/Spinner'
import { Hint } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { useAppActive } from '../../platform/activity'
import { useBackButton } from '../../platform/backButton'
import { useCaptureOwner } from '../../session/captureOwner'
import { useSessionStore } from '../../session/sessionStore'
import { SignInGate } from '../../signIn/SignInGate'
import { useTheme } from '../../theme/useTheme'
import { Action, Actions } from '../Action'
import { openCollection } from './collection'
import { LibraryRowView } from './LibraryRowView'
import { LinkDetail } from './LinkDetail'
import { FILTERS, type Filter, libraryRows } from './libraryRows'

/** The same word in every language. */
const TITLE = 'Library'
const REFRESH_MS = 15_000

const openKnowledge = () => router.push('/knowledge')

/** The person's saved links and cloud notes, and the links that still wait on the device. */
export function LibraryScreen() {
  const t = useT()
  const owner = useCaptureOwner()
  const token = useSessionStore((session) => session.token)
  // Tokens without an e-mail share one owner key, and may still be different people.
  if (owner) return <Library key={`${owner} ${token}`} owner={owner} token={token} />
  // Knowledge stays reachable without signing in.
  return (
    <SignInGate title={TITLE} text={t('library.gate')}>
      <Button label={t('knowledge.fromLibrary')} onPress={openKnowledge} />
    </SignInGate>
  )
}

function Library({ owner, token }: { owner: string; token: string | null }) {
  const t = useT()
  const theme = useTheme()
  // The initializer runs once per mount, so later renders keep the same collection and its store.
  // Another owner or token changes the key above, which mounts a new Library with a collection of
  // its own. A change of language does not: the new t reaches the collection through watch.
  const [collection] = useState(() => openCollection(owner, t))
  const { links, notes, pending, error, loading, isRead, busy } = useStore(collection.store)
  const [query, setQuery] = useState('')
  const [filter, setFilter] = useState<Filter>('all')
  const [selected, setSelected] = useState<string | null>(null)
  // Looked up by id in the current links, so the detail view shows the newest version of the link.
  // If the link is no longer in the list, this is undefined and the list comes back by itself.
  const openLink = links.find(({ id }) => id === selected)

  const isActive = useAppActive()
  // The hook has to stand left of the &&. Written the other way round, it would be skipped while
  // the app is inactive, and React needs the same hooks in each render.
  const isShown = useIsFocused() && isActive
  // What watch returns is the effect's cleanup: it runs when the screen is hidden or unmounted,
  // and before a new watch starts with another t.
  useEffect(() => (isShown ? collection.watch(REFRESH_MS, t) : undefined), [collection, isShown, t])

  // With a link open, back returns to the list; null leaves the button without a handler from
  // here.
  useBackButton(openLink ? () => setSelected(null) : null)

  const head = (
    <>
      <Hint>{t('library.subtitle')}</Hint>
      <Actions>
        <Action label={t('library.newNote')} onPress={() => router.push('/note')} />
        <Action label={t('library.saveLink')} onPress={() => router.push('/capture')} />
        <Action label={t('library.refresh')} disabled={loading} onPress={collection.refresh} />
        <Action label={t('knowledge.fromLibrary')} onPress={openKnowledge} />
      </Actions>
    </>
  )
  // Belongs to the list alone, while the head above also stands over an open link. The query and
  // filter live in Library, so they are still set when the link is closed. The pending count
  // ignores both of them.
  const finder = (
    <>
      <Field
        name={t('library.search')}
        placeholder={t('library.searchPlaceholder')}
        autoCapitalize="none"
        value={query}
        onChangeText={setQuery}
      />
      <Actions>
        {FILTERS.map((one) => (
          <Action
            key={one}
            label={t(`library.${one}`)}
            selected={one === filter}
            onPress={() => setFilter(one)}
          />
        ))}
      </Actions>
      {pending.length > 0 && (
        <View style={styles.pending}>
          <Hint font="semibold" color="warn" style={styles.count}>
            {t('library.pending', { n: pending.length })}
          </Hint>
          <Action label={t('library.flush')} disabled={busy} onPress={collection.sendPending} />
        </View>
      )}
    </>
  )
  // Counts what the collection holds, not the rows left by the search: with 3 links and a query
  // that matches none, the list is blank but this stays false. Waiting links do not count either,
  // so the empty state can stand below them.
  const isEmpty = !loading && isRead && links.length + notes.length === 0

  return (
    <Screen
      title={TITLE}
      trailing={
        loading && (
          <View role="progressbar" aria-label={t('playback.loading')}>
            <Spinner color={theme.ink3} />
          </View>
        )
      }
      // Stays in view: the button that failed may be far down the page.
      header={
        error ? (
          <View style={styles.error}>
            <ErrorLine text={error} />
          </View>
        ) : null
      }
    >
      {openLink ? (
        <Screen.Scroll bottom={20}>
          {head}
          <LinkDetail
            key={openLink.id}
            link={openLink}
            token={token}
            collection={collection}
            onClose={() => setSelected(null)}
          />
        </Screen.Scroll>
      ) : (
        <Screen.List
          bottom={20}
          onRefresh={collection.refresh}
          header={
            <>
              {head}
              {finder}
            </>
          }
          data={libraryRows({ pending, links, notes }, query, filter)}
          keyOf={(row) => row.key}
          kindOf={(row) => row.kind}
          row={(row) => (
            <LibraryRowView
              row={row}
              owner={owner}
              busy={busy}
              onOpen={({ id }) => setSelected(id)}
              onDrop={collection.dropPending}
            />
          )}
          footer={isEmpty && <EmptyState icon="link" text={t('library.empty')} />}
        />
      )}
    </Screen>
  )
}

const styles = StyleSheet.create({
  pending: { flexDirection: 'row', alignItems: 'center', gap: 10, marginTop: 4 },
  count: { flex: 1 },
  error: { paddingHorizontal: 16, paddingBottom: 6 },
})
