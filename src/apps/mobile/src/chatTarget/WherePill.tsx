/*
 * Renders a one-line button that names the current place and model and leads to the route where
 * they are chosen. The resolution from useWhere is reduced to a text, an optional issue and a dot
 * colour. The issue drives the dot, the border and the spoken label together, so a warning is not
 * carried by colour alone.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { links } from '../controls/frame/links'
import { Icon } from '../controls/Icon'
import { Press } from '../controls/Press'
import { pressFill } from '../controls/pressFill'
import { Txt } from '../controls/Txt'
import { useTheme } from '../theme/useTheme'
import { shortModel, type WhereScope } from './resolveWhere'
import { useWhere } from './useWhere'
import { useWhereWords } from './whereWords'

/**
 * The machine's id travels under the parameter name `node`.
 */
export const whereHref = (scope: WhereScope, nodeId?: string | null): string =>
  links.models({ scope, node: nodeId })

interface WherePillProps {
  scope: WhereScope
  nodeId?: string | null
  /** Shown in place of the chat's model, also when empty. The pill then warns of the machine only, not of models. */
  modelLabel?: string
  /**
   * Stretches the pill and lets the text fill it, which pushes the chevron to the far end.
   * Otherwise the pill stops at 260 and long text is cut.
   */
  wide?: boolean
  testID?: string
}

/** Says where and with what the work is done, warns when that place has trouble, and opens the choice. */
export function WherePill({
  scope,
  nodeId,
  modelLabel,
  wide = false,
  testID = 'where-pill',
}: WherePillProps) {
  const theme = useTheme()
  const { w, why } = useWhereWords()
  const { now, isUnknown } = useWhere(scope, nodeId)

  // Tested against undefined, not for truth, so that an empty label still counts as the caller's
  // own.
  const hasOwnModel = modelLabel !== undefined
  // What blocks the work outranks the reason for a fallback.
  const found = now.blocked ?? now.fallback?.reason
  // These two reasons concern the chat's model, which is not the one on display when the caller
  // brings a label. Others, such as a sleeping machine, still warn.
  const issue = hasOwnModel && (found === 'provider_not_ready' || found === 'model_gone') ? undefined : found
  const named = hasOwnModel
    ? [shortModel(modelLabel), now.place.label].filter(Boolean).join(' · ')
    : now.short
  // The order matters: an unknown state hides any name, and a missing machine turns the text into
  // the word for pairing.
  const text = isUnknown ? '…' : now.blocked === 'no_machine' ? w('pair') : named
  // Trouble wins over the kind of place, so a cloud place with an issue shows the warning colour.
  const dot = issue ? theme.warn : now.place.kind === 'cloud' ? theme.cyber : theme.pos

  return (
    <Press
      testID={testID}
      aria-label={`${w('title')}: ${text}${issue ? `. ${why(issue)}` : ''}`}
      hitSlop={8}
      onPress={() => router.push(whereHref(scope, nodeId))}
      style={(state) => [
        styles.pill,
        wide ? styles.wide : styles.narrow,
        { backgroundColor: pressFill(theme, state), borderColor: issue ? theme.warn : theme.hairline },
      ]}
    >
      <View style={[styles.dot, { backgroundColor: dot }]} />
      <Txt
        fixed
        numberOfLines={1}
        font="mono"
        size={11.5}
        color="ink1"
        style={wide ? styles.fill : styles.text}
      >
        {text}
      </Txt>
      <View style={styles.down}>
        <Icon name="chevron" size={11} color={theme.ink3} />
      </View>
    </Press>
  )
}

const styles = StyleSheet.create({
  pill: {
    height: 30,
    paddingHorizontal: 10,
    borderRadius: 15,
    borderWidth: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
  },
  narrow: { maxWidth: 260, flexShrink: 1 },
  wide: { alignSelf: 'stretch', paddingRight: 7 },
  dot: { width: 6, height: 6, borderRadius: 3 },
  text: { flexShrink: 1 },
  fill: { flex: 1 },
  down: { transform: [{ rotate: '90deg' }] },
})
