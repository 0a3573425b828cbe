/*
 * Chooses the single message that stands in the middle of the canvas, or nothing when the map has
 * nodes. The checks run in a fixed order, and the first that holds wins: a failed workspace list,
 * no workspace, a failed map, a map still loading, and last a map without nodes, which offers the
 * build button. Each message is drawn by Note, with a button as its child where there is something
 * to do.
 */
import type { ImportMap } from '@corvane/core/canvas/importMap'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Button } from '../../controls/Button'
import type { Loadable } from '../../controls/Loaded'
import { Spinner } from '../../controls/Spinner'
import { Hint } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { sayFailure } from '../../service/failure'
import { useTheme } from '../../theme/useTheme'
import { floating } from '../Floating'

interface CentreNoteProps {
  workspaces: Loadable<readonly unknown[]>
  hasWorkspace: boolean
  map: Loadable<ImportMap>
  isBuilding: boolean
  actionError: string | null
  onBuild(): void
}

/** Says why there is no map to see, and offers what helps. */
export function CentreNote({
  workspaces,
  hasWorkspace,
  map,
  isBuilding,
  actionError,
  onBuild,
}: CentreNoteProps) {
  const t = useT()
  const theme = useTheme()
  // Serves both the list and the map, so Retry asks again for the one that failed. Without a
  // refetch the press does nothing.
  const failed = ({ error, refetch }: Loadable<unknown>, tag: string) => (
    <Note text={sayFailure(error, t, 'cv.mapFailed', tag)}>
      <Button variant="ghost" label={t('cv.retry')} onPress={() => refetch?.()} style={styles.button} />
    </Note>
  )
  if (workspaces.error) return failed(workspaces, 'canvas workspaces')
  // Before the list has arrived there is no workspace either, but also no data, so that case falls
  // through to the loading note.
  if (!hasWorkspace && workspaces.data) return <Note text={t('cv.noWorkspaces')} />
  if (map.error) return failed(map, 'canvas map')
  if (!map.data) return <Note text={t('cv.loading')} above={<Spinner color={theme.ink3} size={22} />} />
  if (map.data.nodes.length > 0) return null
  // The map has loaded but is empty. A failed build keeps this note and adds its error above the
  // button, so the build can be tried again.
  return (
    <Note text={t('cv.notBuilt')}>
      {actionError ? (
        <View style={styles.untouched}>
          <Hint role="alert" color="neg" align="center">
            {actionError}
          </Hint>
        </View>
      ) : null}
      <Button
        label={t('cv.build')}
        loadingLabel={t('cv.building')}
        loading={isBuilding}
        onPress={onBuild}
        style={styles.button}
      />
    </Note>
  )
}

function Note({ text, above, children }: { text: string; above?: ReactNode; children?: ReactNode }) {
  return (
    <View style={styles.room}>
      <View aria-live="polite" collapsable={false} style={[styles.note, floating(useTheme())]}>
        <View style={styles.untouched}>
          {above}
          <Hint size={14.5} line={21} align="center">
            {text}
          </Hint>
        </View>
        {children}
      </View>
    </View>
  )
}

/**
 * With box-none the room and the note let touches through to the canvas beneath, and the words
 * take none; only the buttons catch them.
 */
const styles = StyleSheet.create({
  room: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 28, pointerEvents: 'box-none' },
  note: { maxWidth: 340, gap: 14, padding: 20, borderRadius: 20, pointerEvents: 'box-none' },
  untouched: { alignItems: 'center', gap: 10, pointerEvents: 'none' },
  button: { minWidth: 200, alignSelf: 'stretch' },
})
