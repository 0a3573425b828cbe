import { StyleSheet, View } from 'react-native'
import { FixedText } from '../controls/FixedText'
import { Spinner } from '../controls/Spinner'
import { useTheme } from '../theme/useTheme'
import { Appear } from './Appear'
import { useAuthCopy } from './authCopy'
import { ChoiceRow, GoButton, Hint, Problem, QuietButton } from './signInControls'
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
  return (
    <Appear style={styles.column}>
      <View style={styles.heading}>
        <View style={styles.headingTexts}>
          <FixedText
            role="heading"
            style={[styles.title, { color: theme.ink, fontFamily: theme.type.weight.semibold }]}
          >
            {copy.spaces}
          </FixedText>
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
  title: { fontSize: 20 },
})
