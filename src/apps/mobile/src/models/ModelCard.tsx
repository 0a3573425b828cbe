/*
 * Draws one local model as a card: its facts, any warnings, a progress bar while its own download
 * runs, and the buttons. The model, the free space and the two flags come from the parent, while
 * the phase, the installed ids and the running download come from the shared store through narrow
 * selectors. Taps only call the parent's callbacks, so the card changes when the parent or the
 * store does.
 */
import { StyleSheet, View } from 'react-native'
import { Card, Tag } from '../controls/cards/cardParts'
import { Caption, Txt } from '../controls/Txt'
import { useInPlace } from '../controls/useInPlace'
import { useTheme } from '../theme/useTheme'
import { Action } from './Action'
import { useLocalLLM } from './localLLM'
import { type LocalModelSpec, spaceVerdict } from './modelSpec'
import { useModelsCopy } from './modelsCopy'

function DownloadBar({ name }: { name: string }) {
  const theme = useTheme()
  // Rounded inside the selector, so that reports within one whole percent do not redraw the bar:
  // 0.421 and 0.424 both give 42.
  const percent = useLocalLLM(({ progress }) => Math.round(progress * 100))
  return (
    <View role="progressbar" aria-label={name} aria-valuenow={percent} style={styles.line}>
      <View style={[styles.track, { backgroundColor: theme.border }]}>
        <View style={[styles.bar, { width: `${percent}%`, backgroundColor: theme.accent }]} />
      </View>
      <Caption font="mono" color="ink2" align="right" style={styles.percent}>{`${percent}%`}</Caption>
    </View>
  )
}

interface ModelCardProps {
  model: LocalModelSpec
  /**
   * Null when unknown: the verdict's `ok` is then null, which neither warns nor disables the
   * download.
   */
  freeBytes: number | null
  /** The chat is set to ask this model on the phone. */
  chosen: boolean
  confirming: boolean
  onGet(): void
  onUse(): void
  /**
   * Called for the first tap and for the confirming one alike; the parent must tell them apart by
   * `confirming`.
   */
  onDelete(): void
}

export function ModelCard({ model, freeBytes, chosen, confirming, onGet, onUse, onDelete }: ModelCardProps) {
  const copy = useModelsCopy()
  const { id, label, size, quant, license, source, fit } = model
  // A phone that cannot run models still sees the facts, but no buttons.
  const supported = useLocalLLM(({ phase }) => phase !== 'unavailable')
  const installed = useLocalLLM((state) => state.installed.includes(id))
  // This may be another model's id: the bar is shown only on the matching card, but a running
  // download disables the get button on every card.
  const downloading = useLocalLLM((state) => state.downloading)
  // A chosen model whose files are missing is not marked as in the chat.
  const inChat = chosen && installed
  // The second tap of a double tap would delete it unasked.
  const inPlace = useInPlace([confirming ? 'delete' : 'ask'])
  // A model without a byte count is judged as 0 bytes. For 1 GB with 1 GB free, the verdict is
  // that 0.3 GB is lacking.
  const space = spaceVerdict(model.bytes ?? 0, freeBytes)
  return (
    <Card testID={`model-${id}`} name={label} accent={inChat}>
      <View style={styles.facts}>
        <View style={styles.line}>
          <Txt numberOfLines={1} font="semibold" size={15.5} style={styles.label}>
            {label}
          </Txt>
          {model.recommended && <Tag label={copy.forYou} tone="accent" />}
        </View>
        <Caption color="ink2">
          {[size, quant, license, source === 'store' && 'BokoStore'].filter(Boolean).join(' · ')}
        </Caption>
        {fit?.fits === false && <Caption color="warn">{fit.text}</Caption>}
        {!installed && space.ok === false && <Caption color="warn">{space.text}</Caption>}
      </View>
      {downloading === id && <DownloadBar name={label} />}
      {supported && (
        <View style={styles.actions}>
          {installed ? (
            <>
              <Action
                testID={`use-${id}`}
                label={inChat ? copy.inChat : copy.use}
                primary
                disabled={inChat}
                onPress={onUse}
              />
              <Action
                testID={confirming ? `delete-confirm-${id}` : `delete-${id}`}
                label={confirming ? copy.deleteForSure : copy.delete}
                onPress={inPlace ? onDelete : null}
              />
            </>
          ) : (
            <Action
              testID={`get-${id}`}
              label={downloading === id ? copy.downloading : copy.get(size)}
              primary
              disabled={fit?.fits === false || space.ok === false || downloading !== null}
              onPress={onGet}
            />
          )}
        </View>
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  facts: { gap: 4 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  label: { flex: 1 },
  track: { flex: 1, height: 6, borderRadius: 3, overflow: 'hidden' },
  bar: { height: 6, borderRadius: 3 },
  percent: { minWidth: 34 },
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
})
