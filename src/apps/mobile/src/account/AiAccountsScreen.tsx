/*
 * Shows the AI accounts that fetchAiAccounts gathers, one card for each, under a line about the
 * state of the list. The query runs while the person is signed in. Its result has three meanings:
 * null asks for a sign-in, an empty list says there is nothing yet, and a filled one gives the
 * cards. accountReach supplies the words on a card and whether they are a warning.
 */
import { type AiAccount, accountReach } from '@corvane/core/account/aiAccounts'
import { useQuery } from '@tanstack/react-query'
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { Card } from '../controls/cards/cardParts'
import { Screen } from '../controls/frame/Screen'
import { Hint, Txt } from '../controls/Txt'
import { useSession } from '../session/sessionStore'
import { fetchAiAccounts } from './fetchAiAccounts'

/** The person's keys and the tools on their computers, and how this phone reaches each. */
export function AiAccountsScreen() {
  const { isSignedIn, status } = useSession()
  // A query that is not enabled and has no data counts as pending. While the session is still
  // being settled, the person therefore sees the waiting line and not the sign-in.
  const { data, isPending, isError, refetch } = useQuery({
    queryKey: ['ai-accounts'],
    queryFn: () => fetchAiAccounts(),
    enabled: isSignedIn,
    retry: false,
    refetchOnMount: 'always',
  })
  // The signed-out case has to come before isPending, which is also true for a query that never
  // ran. The cards stand outside this choice: if a later reading fails, React Query keeps the
  // earlier data, and the cards stay below the warning.
  return (
    <Screen title="AI accounts" subtitle="the same on every device">
      <Screen.Scroll gutter={18} gap={10} bottom={48} onRefresh={isSignedIn ? refetch : undefined}>
        <Hint style={styles.lead}>
          Your own keys go with you everywhere. A subscription signed in on a computer stays there, and this
          phone uses it through that computer.
        </Hint>
        {status === 'signedOut' || data === null ? (
          <>
            <Hint color="ink">Sign in to see the AI accounts that follow you.</Hint>
            <Button variant="primary" label="Sign in" onPress={() => router.push('/sign-in')} />
          </>
        ) : isPending ? (
          <Hint color="ink3">Looking at your computers and keys…</Hint>
        ) : isError ? (
          <Hint role="alert" color="warn">
            Could not read the list right now. Pull down to try again.
          </Hint>
        ) : (
          data?.length === 0 && (
            <Hint color="ink">
              Nothing yet. Sign in to Claude Code, Codex, Gemini or Grok on one of your computers, or add a
              key on the web.
            </Hint>
          )
        )}
        {data?.map((account) => (
          <AccountCard key={account.key} account={account} />
        ))}
      </Screen.Scroll>
    </Screen>
  )
}

/**
 * The label tells apart accounts with the same title: Codex with the label Studio reads "Codex ·
 * Studio", and without a label the title stands alone.
 */
function AccountCard({ account }: { account: AiAccount }) {
  const { usable, words } = accountReach(account)
  return (
    <Card>
      <View style={styles.texts}>
        <Txt font="semibold" size={15}>
          {account.label ? `${account.title} · ${account.label}` : account.title}
        </Txt>
        <Hint size={13} color={usable ? 'ink3' : 'warn'}>
          {words}
        </Hint>
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({
  lead: { marginBottom: 6 },
  texts: { gap: 2 },
})
