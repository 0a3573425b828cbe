/*
 * Draws the sheet for one node of the import map: its address, status, level, language, reason and
 * first doors, then the actions that suit it. The sheet holds no state of its own. What it shows
 * comes from the node and the flags passed in, and a press goes straight back through the
 * callbacks, so the caller runs the action and passes its progress and error down again.
 */
import type { ImportMapNode } from '@corvane/core/canvas/importMap'
import { lastSegment } from '@corvane/core/canvas/mapLayout'
import { ScrollView, StyleSheet, View } from 'react-native'
import { Button } from '../../controls/Button'
import { alpha } from '../../controls/colour'
import { Sheet } from '../../controls/sheets/Sheet'
import { Caption, Hint, Txt } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { useTheme } from '../../theme/useTheme'
import { canExpand, statusColor } from './NodeCard'

/**
 * Caps the list of doors: a node with nine of them shows the first six.
 */
const DOORS_SHOWN = 6

/**
 * Uses || rather than ??, so an empty name falls through to the last segment of the path, and an
 * empty segment falls through to the id.
 */
export const nodeName = ({ name, path, id }: ImportMapNode): string => name || lastSegment(path) || id

interface NodeSheetProps {
  node: ImportMapNode
  /**
   * Counts only when canExpand(node) is false: a node that can be expanded gets that button in
   * place of the one that enters it.
   */
  hasChildren: boolean
  isExpanding: boolean
  /** Of the last action. */
  error: string | null
  /**
   * The component gathers these four callbacks with a rest pattern and calls them through `on`. A
   * prop added to this interface lands in `on` too, unless it is destructured by name.
   */
  onEnter(): void
  onExpand(): void
  onPropose(): void
  onClose(): void
}

/** What the map knows of a node, and what can be done with it. */
export function NodeSheet({ node, hasChildren, isExpanding, error, ...on }: NodeSheetProps) {
  const t = useT()
  const theme = useTheme()
  // A node without doors gives an empty list, which leaves out the whole section with its caption.
  const doors = node.doors?.slice(0, DOORS_SHOWN) ?? []
  // The error and the buttons stand outside the ScrollView, so they do not scroll away with a long
  // reason or list of doors.
  return (
    <Sheet title={nodeName(node)} onClose={on.onClose}>
      <ScrollView contentContainerStyle={styles.body}>
        <Txt numberOfLines={2} font="mono" size={12} color="ink2">
          {node.name ? `${node.path}#${node.name}` : node.path}
        </Txt>
        <View style={styles.tags}>
          <Tag label={t(`cv.status.${node.status}`)} color={statusColor(theme, node)} />
          <Tag label={node.level} />
          {node.lang ? <Tag label={node.lang} /> : null}
        </View>
        <View style={styles.section}>
          <Caption font="semibold">{t('cv.why')}</Caption>
          <Txt numberOfLines={6} line={20}>
            {node.why}
          </Txt>
        </View>
        {doors.length > 0 && (
          <View style={styles.section}>
            <Caption font="semibold">{t('cv.doors')}</Caption>
            {doors.map((door, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a door may be listed twice
              <Txt key={index} numberOfLines={1} font="mono" size={12} color="neg">
                {`→ ${door}`}
              </Txt>
            ))}
          </View>
        )}
      </ScrollView>
      {error ? (
        <Hint role="alert" color="neg" style={styles.error}>
          {error}
        </Hint>
      ) : null}
      <View style={styles.buttons}>
        {canExpand(node) ? (
          <Button
            variant="ghost"
            label={t('cv.expand')}
            loadingLabel={t('cv.expanding')}
            loading={isExpanding}
            onPress={on.onExpand}
            style={styles.button}
          />
        ) : (
          hasChildren && (
            <Button variant="ghost" label={t('cv.enter')} onPress={on.onEnter} style={styles.button} />
          )
        )}
        <Button label={t('cv.propose')} onPress={on.onPropose} style={styles.button} />
      </View>
    </Sheet>
  )
}

function Tag({ label, color }: { label: string; color?: string }) {
  const theme = useTheme()
  // With a colour, the border takes it at half strength, the ground at 0.12 and the text in full.
  // Without one, the tag has the theme's border, no ground and ink2 text.
  const look = color
    ? { borderColor: alpha(color, 0.5), backgroundColor: alpha(color, 0.12) }
    : { borderColor: theme.border }
  return (
    <View style={[styles.tag, look]}>
      <Txt fixed font="mono" size={11} color={color ?? 'ink2'}>
        {label}
      </Txt>
    </View>
  )
}

/**
 * The buttons share their row through flex: 1, so the propose button fills it when neither of the
 * other two is drawn.
 */
const styles = StyleSheet.create({
  body: { gap: 14 },
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  tag: { paddingHorizontal: 10, paddingVertical: 4, borderWidth: 1, borderRadius: 12 },
  section: { gap: 4 },
  error: { marginTop: 14 },
  buttons: { flexDirection: 'row', gap: 10, marginTop: 18 },
  button: { flex: 1, paddingHorizontal: 10 },
})
