/*
 * Lists the workspaces a person can open after a team sign-in, with ways to reload the list, go on
 * without a team or go back. It keeps no state: list, message and busy flag come from the form,
 * and each press goes to a callback of the flow. While `busy` is set all the buttons are disabled,
 * so a second choice cannot overtake the first.
 */
import { StyleSheet, View } from 'react-native'
import { Appear } from '../controls/motion/Appear'
import { Spinner } from '../controls/Spinner'
import { Hint, Txt } from '../controls/Txt'
import { useTheme } from '../theme/useTheme'
import { useAuthCopy } from './authCopy'
import { ChoiceRow, GoButton, Problem, QuietButton } from './signInControls'
import type { SignInForm } from './signInForm'

interface WorkspaceChooserProps {
  form: SignInForm
  choose: (id: string) => void
  refresh: () => void
  goPersonal: () => void
  goBack: () => void
}

/** After a sign-in for a team: the workspace to open. */
export function WorkspaceChooser({
  form: { spaces, busy, problem },
  choose,
  refresh,
  goPersonal,
  goBack,
}: WorkspaceChooserProps) {
  const theme = useTheme()
  const copy = useAuthCopy()
  // A list that is not there yet shows nothing, while an empty one says that there are no
  // workspaces; `?.` keeps the two apart. Spreading the name splits it by code point, so a leading
  // emoji is not cut in half, and an empty name gives an empty tile. The main button gets
  // `busy={false}` because the spinner in the heading already shows the wait.
  return (
    <Appear style={styles.column}>
      <View style={styles.heading}>
        <View style={styles.headingTexts}>
          <Txt role="heading" font="semibold" size={20}>
            {copy.spaces}
          </Txt>
          <Hint>{copy.spacesHint}</Hint>
        </View>
        {busy && <Spinner color={theme.accentText} />}
      </View>
      {spaces?.map(({ id, name }) => (
        <ChoiceRow
          key={id}
          label={name}
          tile={[...name][0]?.toUpperCase() ?? ''}
          disabled={busy}
          onPress={() => choose(id)}
        />
      ))}
      {spaces?.length === 0 && <Hint>{copy.noSpaces}</Hint>}
      {problem && <Problem>{problem(copy)}</Problem>}
      <QuietButton label={copy.refresh} disabled={busy} onPress={refresh} />
      <GoButton label={copy.personalSpace} disabled={busy} busy={false} onPress={goPersonal} />
      <QuietButton label={copy.back} disabled={busy} onPress={goBack} />
    </Appear>
  )
}

const styles = StyleSheet.create({
  column: { gap: 12 },
  heading: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  headingTexts: { flex: 1, gap: 4 },
})
