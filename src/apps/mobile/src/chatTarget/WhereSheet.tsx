/*
 * Lays out the whole choice: a warning if something is wrong, the list of places and, in the chat
 * scope, the models grouped by place. The resolution and the options come in ready-made, and
 * presses go back out through the callbacks, so nothing is chosen or stored here. What is marked
 * as selected changes only when the caller passes new places.
 */
import { Fragment } from 'react'
import { StyleSheet, View } from 'react-native'
import { alpha } from '../controls/colour'
import { type Loadable, Loaded } from '../controls/Loaded'
import { Caption, Hint, Txt } from '../controls/Txt'
import { useTheme } from '../theme/useTheme'
import { PROVIDER_NAMES } from './chatModels'
import { ChoiceCard, ModelRow, ModelSection } from './choices'
import { PlaceRow } from './PlaceRow'
import { groupByProvider, type ModelOption, type PlaceOption } from './placeOptions'
import type { WhereResolution, WhereScope } from './resolveWhere'
import { useWhereWords } from './whereWords'

interface WhereSheetProps {
  scope: WhereScope
  now: WhereResolution
  places: readonly PlaceOption[]
  /** The list of machines that the places come from. */
  listing: Loadable<unknown>
  onPlace(place: PlaceOption): void
  /**
   * The place comes along because a model id alone is ambiguous: placeOptions offers the same
   * cloud models under both 'auto' and 'cloud'.
   */
  onModel(place: PlaceOption, model: ModelOption): void
  /** Without it no machine offers to be woken. */
  onWake?: (nodeId: string) => void
  /**
   * Checked for truth before it is compared with a place's nodeId. Otherwise a place without a
   * nodeId would equal a missing wakingId and count as waking.
   */
  wakingId?: string | null
}

/** The places to choose from and, for the chat, their models. */
export function WhereSheet({
  scope,
  now,
  places,
  listing,
  onPlace,
  onModel,
  onWake,
  wakingId,
}: WhereSheetProps) {
  const { warn, radii } = useTheme()
  const { w, why } = useWhereWords()
  // That the phone has no model stands at the phone's own entry.
  const note = now.fallback?.reason ?? (now.blocked === 'phone_model_missing' ? null : now.blocked)
  // A machine goes by its own label; the other kinds have a translated word under their kind.
  const titleOf = ({ kind, label }: PlaceOption) => (kind === 'node' ? label : w(kind))
  // Places without models get no group. The models of 'auto' are the same list as those of
  // 'cloud', so its group shows only while 'auto' is selected; with 'cloud' selected, the list
  // appears once.
  const groups = places.filter(
    ({ kind, selected, models }) => models.length > 0 && (kind !== 'auto' || selected),
  )
  // With places from placeOptions, the empty branch is met only in the machine scope, since the
  // chat scope adds 'auto', 'phone' and 'cloud' even when there are no machines. A selected place
  // without models has no group below, so a hint stands in for it.
  return (
    <View style={styles.sheet}>
      {note ? (
        <View
          testID="where-note"
          style={[
            styles.note,
            { borderRadius: radii.lg, borderColor: alpha(warn, 0.45), backgroundColor: alpha(warn, 0.08) },
          ]}
        >
          <Hint color="warn">{why(note)}</Hint>
        </View>
      ) : null}
      <ModelSection title={w('place')}>
        {places.length === 0 ? (
          <Loaded query={listing} empty={<Hint style={styles.inset}>{w('noMachines')}</Hint>} />
        ) : (
          <ChoiceCard name={w('place')}>
            {places.map((place) => (
              <PlaceRow
                key={place.key}
                place={place}
                title={titleOf(place)}
                onPress={() => onPlace(place)}
                onWake={onWake}
                isWaking={!!wakingId && wakingId === place.nodeId}
              />
            ))}
          </ChoiceCard>
        )}
      </ModelSection>
      {scope === 'chat' && (
        <ModelSection title={w('model')}>
          {places.some(({ selected, models }) => selected && models.length === 0) && (
            <Hint style={styles.inset}>{why('provider_not_ready')}</Hint>
          )}
          {groups.map((place) => (
            <ModelGroup key={place.key} place={place} title={titleOf(place)} onModel={onModel} />
          ))}
        </ModelSection>
      )}
    </View>
  )
}

/**
 * Takes onModel from the sheet's props, so the two signatures cannot drift apart.
 */
type ModelGroupProps = Pick<WhereSheetProps, 'onModel'> & { place: PlaceOption; title: string }

/**
 * Shows one place's models as a single radio group, cut into runs by tool. A run with a provider
 * gets a caption with the tool's name; models without one are listed plainly.
 */
function ModelGroup({ place, title, onModel }: ModelGroupProps) {
  const { why } = useWhereWords()
  return (
    <View testID={`where-models-${place.key}`} style={styles.group}>
      <Txt font="semibold" color={place.selected ? 'accentText' : 'ink1'} style={styles.inset}>
        {title}
      </Txt>
      <ChoiceCard name={title}>
        {groupByProvider(place.models).map((run) => {
          // The first model can speak for its run: the provider is shared by definition, and
          // machineOption gives all models of a tool the same reason. The Fragment key relies on
          // each provider forming one run, which holds while the models of a tool stay next to
          // each other.
          const [{ provider, reason }] = run
          return (
            <Fragment key={provider ?? ''}>
              {provider ? (
                <Caption font="mono" size={11} style={styles.tool}>
                  {PROVIDER_NAMES[provider] + (reason ? ` · ${why(reason)}` : '')}
                </Caption>
              ) : null}
              {run.map((model) => (
                <ModelRow
                  key={model.id}
                  label={model.label}
                  note={model.note}
                  selected={model.selected}
                  disabled={!model.available}
                  onPress={() => onModel(place, model)}
                  testID={`where-model-${place.key}-${provider ?? ''}-${model.id}`}
                />
              ))}
            </Fragment>
          )
        })}
      </ChoiceCard>
    </View>
  )
}

const styles = StyleSheet.create({
  sheet: { gap: 20 },
  note: { paddingHorizontal: 14, paddingVertical: 10, borderWidth: 1 },
  inset: { paddingHorizontal: 4 },
  group: { gap: 7, marginBottom: 6 },
  tool: { paddingHorizontal: 12, paddingTop: 10, paddingBottom: 2 },
})
