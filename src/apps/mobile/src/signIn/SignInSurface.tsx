/*
 * Draws the sign-in form from the state that `useSignInFlow` keeps, and hands what the person does
 * back to that flow. The pieces below hold no form state of their own: they read `flow.form` and
 * call the flow's methods, so a change comes round again as new props. Three values decide what is
 * seen: `way` (e-mail, code or token), `sentTo` (null until a code was sent to an address) and
 * `handoff` (null until there is a connection code). Once a sign-in waits for a workspace, the
 * chooser takes the place of the whole form.
 */
import { StyleSheet, View } from 'react-native'
import { Field } from '../controls/inputs/Field'
import { Seg } from '../controls/inputs/Seg'
import { Appear } from '../controls/motion/Appear'
import { Hint, Txt } from '../controls/Txt'
import { settings } from '../platform/settings'
import { APP_BASE_URL } from '../service/origins'
import type { SocialProvider } from '../session/signInClient'
import { useTheme } from '../theme/useTheme'
import { AppleSignInButton, useAppleSignInAvailable } from './AppleSignInButton'
import { useAuthCopy } from './authCopy'
import { HandoffCode } from './HandoffCode'
import { ChoiceRow, GoButton, Problem, QuietButton } from './signInControls'
import { canSubmit, wordsFor } from './signInForm'
import { useSignInFlow } from './useSignInFlow'
import { WorkspaceChooser } from './WorkspaceChooser'

/**
 * Taken from the hook itself, so the pieces below follow any change to what it returns.
 */
type Flow = ReturnType<typeof useSignInFlow>

/**
 * The `Record` type makes a new provider without a name here a type error.
 */
const PROVIDER_NAMES: Record<SocialProvider, string> = { google: 'Google', github: 'GitHub', apple: 'Apple' }

interface SignInSurfaceProps {
  /** Called once somebody is signed in. */
  onDone: () => void
  appBaseUrl?: string
}

/** The form with every way of signing in. */
export function SignInSurface({ onDone, appBaseUrl = APP_BASE_URL }: SignInSurfaceProps) {
  const copy = useAuthCopy()
  const flow = useSignInFlow(appBaseUrl, onDone)
  const { form } = flow
  // Must stay below the hooks, which React needs to run in the same order on each render.
  if (form.pending) return <WorkspaceChooser form={form} {...flow.chooser} />

  const { way, team, sentTo, busy, handoff, problem } = form
  // The first step of the e-mail way. The choice between personal and team, the social ways and
  // the note for teams show only here, so none of them can change under a code that is already
  // out.
  const atStart = way === 'email' && sentTo === null && !handoff
  // The hand-off is tested first, because `way` is still "code" while its code is waited for and
  // the label would otherwise offer to get one again.
  const go = handoff ? copy.waiting : way === 'code' ? copy.getCode : copy.continue
  // The key on `Appear` names the step, so moving on mounts a new body and plays its entrance.
  // Sending the code turns "email false false" into "email true false". Typing leaves the key
  // alone; if it held typed text, each letter would remount the field and lose the focus.
  return (
    <View style={styles.column}>
      {atStart && (
        <Seg
          options={[
            { value: 'personal', label: copy.personal },
            { value: 'team', label: copy.team },
          ]}
          value={team ? 'team' : 'personal'}
          onChange={(intent) => flow.setTeam(intent === 'team')}
        />
      )}
      <Appear key={`${way} ${sentTo !== null} ${handoff !== null}`}>
        <WayBody flow={flow} />
      </Appear>
      {problem && <Problem>{problem(copy)}</Problem>}
      <GoButton label={go} disabled={!canSubmit(form)} busy={busy} onPress={flow.submit} />
      {way === 'email' && sentTo !== null && (
        <QuietButton label={copy.change} disabled={busy} onPress={flow.changeEmail} />
      )}
      {atStart && <SocialWays flow={flow} />}
      {atStart && team && <Hint align="center">{copy.managed}</Hint>}
      <OtherWays flow={flow} />
      <QuietButton faint label={copy.legal} onPress={flow.openLegal} />
    </View>
  )
}

/** What the chosen way asks for. */
function WayBody({ flow }: { flow: Flow }) {
  const copy = useAuthCopy()
  const { way, team, email, sentTo, code, token, org, handoff } = flow.form
  // The other ways are handled before `sentTo` is looked at, so an address left from the e-mail
  // way cannot bring up its code field here.
  if (way === 'code') {
    // Before there is a code to show, only the explanation; the main button then fetches the code.
    if (!handoff) return <Hint>{copy.deviceIntro}</Hint>
    return (
      <View style={styles.group}>
        <HandoffCode userCode={handoff.userCode} onCopy={flow.copyCode} />
        <Hint>{copy.deviceHint}</Hint>
      </View>
    )
  }
  // Token and organization are filled in together, which is why this way needs no workspace
  // chooser afterwards.
  if (way === 'token') {
    return (
      <View style={styles.group}>
        <Hint>{copy.tokenHint}</Hint>
        <Field
          label={copy.token}
          value={token}
          onChangeText={flow.setToken}
          placeholder={`${settings.apiTokenPrefix}…`}
          secureTextEntry
          autoCapitalize="none"
          autoCorrect={false}
        />
        <Field
          label={copy.org}
          value={org}
          onChangeText={flow.setOrg}
          placeholder="org_…"
          autoCapitalize="none"
          autoCorrect={false}
        />
      </View>
    )
  }
  // Compared with null, the same test that `atStart` uses, so the body and the parts around it
  // change at the same moment.
  if (sentTo !== null) {
    return (
      <View style={styles.group}>
        <Txt font="medium" size={15} line={22} color="ink1">
          {`${copy.sent} · ${sentTo}`}
        </Txt>
        {/* No greatest length: a pasted code may come with blanks, which are taken out first. */}
        <Field
          label={copy.code}
          value={code}
          onChangeText={flow.setCode}
          placeholder="000000"
          keyboardType="number-pad"
          textContentType="oneTimeCode"
          inputRef={flow.codeInput}
          autoFocus
          selectTextOnFocus
          onSubmit={flow.submit}
        />
      </View>
    )
  }
  // What is left is the first e-mail step. The team choice changes only its wording here, and both
  // kinds write to the same `email`, so switching keeps what was typed.
  return (
    <View style={styles.group}>
      <Field
        label={team ? copy.workEmail : copy.email}
        value={email}
        onChangeText={flow.setEmail}
        placeholder={team ? 'you@company.example' : 'you@mail.example'}
        keyboardType="email-address"
        textContentType="emailAddress"
        autoCapitalize="none"
        autoCorrect={false}
        onSubmit={flow.submit}
      />
      <Hint>{team ? copy.teamHint : copy.emailHint}</Hint>
    </View>
  )
}

function SocialWays({ flow }: { flow: Flow }) {
  const theme = useTheme()
  const copy = useAuthCopy()
  const { providers, busy } = flow.form
  // The hook stands on the left of `&&` so that it runs on each render. On the right it would be
  // skipped whenever the list lacks Apple, which breaks the order of hooks.
  const hasAppleButton = useAppleSignInAvailable() && providers.includes('apple')
  // With no providers there is no "or" line either, since nothing would follow it.
  if (providers.length === 0) return null
  const line = <View style={[styles.line, { backgroundColor: theme.hairline }]} />
  // Where the native Apple button is shown, Apple is left out of the rows, so it is not offered
  // twice. With google and apple in the list that gives the native button and one row for Google;
  // without the native button, two rows. Cancelling the native sheet clears the message instead of
  // showing one.
  return (
    <View style={styles.group}>
      <View style={styles.or}>
        {line}
        <Hint>{copy.or}</Hint>
        {line}
      </View>
      {hasAppleButton && (
        <AppleSignInButton
          disabled={busy}
          onToken={flow.continueWithApple}
          onCancel={() => flow.sayProblem(null)}
          onError={(failure) => flow.sayProblem(wordsFor(failure, 'appleFailed'))}
        />
      )}
      {providers
        .filter((provider) => !(hasAppleButton && provider === 'apple'))
        .map((provider) => (
          <ChoiceRow
            key={provider}
            label={PROVIDER_NAMES[provider]}
            disabled={busy}
            onPress={() => flow.continueWith(provider)}
          />
        ))}
    </View>
  )
}

function OtherWays({ flow }: { flow: Flow }) {
  const copy = useAuthCopy()
  const { way, extras, busy } = flow.form
  // The two extra ways show only while the e-mail way is open. Once one is chosen they vanish, but
  // the first button keeps its `less` label, because any other way counts as opened, and so it
  // remains the way back to the e-mail form.
  return (
    <>
      <QuietButton
        label={way !== 'email' || extras ? copy.less : copy.more}
        disabled={busy}
        onPress={flow.toggleExtras}
      />
      {extras && way === 'email' && (
        <View style={styles.extras}>
          <QuietButton label={copy.device} disabled={busy} onPress={() => flow.chooseWay('code')} />
          <QuietButton label={copy.token} disabled={busy} onPress={() => flow.chooseWay('token')} />
        </View>
      )}
    </>
  )
}

/**
 * Both `line` views have `flex: 1`, so they share the width that the word between them leaves.
 */
const styles = StyleSheet.create({
  column: { gap: 14 },
  group: { gap: 10 },
  or: { flexDirection: 'row', alignItems: 'center', gap: 12, marginTop: 4 },
  line: { flex: 1, height: StyleSheet.hairlineWidth },
  extras: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 4 },
})
