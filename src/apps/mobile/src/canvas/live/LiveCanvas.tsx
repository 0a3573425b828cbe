/*
 * Shows a workspace's import map and lets the person move through its levels, open a node, expand
 * it or propose a change to it. The chosen workspace decides which map is loaded; map and lens
 * give a layout, and layout and level give the cards on screen. Level and selection are kept
 * together and tied to one map. Actions run through useMapActions, whose busy and error values
 * feed both the centre note and the node sheet.
 */
import type { ImportMap } from '@corvane/core/canvas/importMap'
import { lensGroups } from '@corvane/core/canvas/lenses'
import { importMapToCanvas, mapNodeById } from '@corvane/core/canvas/mapLayout'
import { router } from 'expo-router'
import { useCallback, useMemo, useState } from 'react'
import { View } from 'react-native'
import { leaveScreen } from '../../controls/frame/leaveScreen'
import { links } from '../../controls/frame/links'
import { Scrim } from '../../controls/sheets/Scrim'
import { useRepoMap } from '../../data/useRepoMap'
import { useWorkspaces } from '../../data/workspaceQueries'
import { useT } from '../../languages/useT'
import { useTheme } from '../../theme/useTheme'
import { CentreNote } from './CentreNote'
import { Level } from './Level'
import { levelView, TOP_LEVEL } from './levelView'
import { NodeSheet, nodeName } from './NodeSheet'
import { TopBar } from './TopBar'
import { useMapActions } from './useMapActions'

/** Where in a map the person is. Another map starts at its top, with no sheet open. */
function usePlace(mapKey: string) {
  const top = { mapKey, level: TOP_LEVEL, selected: null as string | null }
  const [kept, setPlace] = useState(top)
  // Setting state while rendering makes React render again at once, before the children, so the
  // old level is never drawn over the new map.
  if (kept.mapKey !== mapKey) setPlace(top)
  const select = useCallback((selected: string | null) => setPlace((now) => ({ ...now, selected })), [])
  return {
    level: kept.level,
    selected: kept.selected,
    select,
    /** Does nothing once another map is shown: an expansion may end that late. */
    enter: (level: string) =>
      setPlace((now) => (now.mapKey === mapKey ? { mapKey, level, selected: null } : now)),
  }
}

function useLevel(map: ImportMap | undefined, lens: string, level: string) {
  // Two steps, so that moving between levels reuses the layout, and only a new map or lens
  // computes it again. While there is no map, both results are undefined.
  const layout = useMemo(() => map && importMapToCanvas(map, lensGroups(map, lens)), [map, lens])
  const view = useMemo(() => map && layout && levelView(map, layout, level), [map, layout, level])
  return { blocks: layout?.blocks ?? [], view }
}

/** The import map of a machine's workspace, one level at a time. */
export function LiveCanvas({ nodeId }: { nodeId: string }) {
  const t = useT()
  const theme = useTheme()
  const [chosen, setChosen] = useState<string>()
  const [lens, setLens] = useState('package')
  const workspaces = useWorkspaces(nodeId)
  // Until the person picks one, the first workspace of the list is shown. It is undefined while
  // the list is loading or when it is empty.
  const ws = chosen ?? workspaces.data?.[0]?.id
  const { data: map, error, refetch, source } = useRepoMap(nodeId, ws)
  // Written as JSON so that two different pairs of ids cannot run together into the same key.
  const mapKey = JSON.stringify([nodeId, ws])
  const { level, selected, select, enter } = usePlace(mapKey)
  const { blocks, view } = useLevel(map, lens, level)
  const actions = useMapActions(nodeId, ws, source)

  const levelNode = mapNodeById(map, level)
  const node = mapNodeById(map, selected)
  const close = () => select(null)
  // At the top level the button leaves the screen; further down it goes up one level and stays on
  // the canvas.
  const back =
    level === TOP_LEVEL
      ? { label: ws ?? t('cv.title'), name: t('ui.back'), onPress: () => leaveScreen() }
      : {
          label: levelNode ? nodeName(levelNode) : level,
          name: t('cv.up'),
          // A level whose block has no parent, or is not in the layout, leads to the top.
          onPress: () => enter(blocks.find(({ id }) => id === level)?.parent ?? TOP_LEVEL),
        }
  const bar = (
    <TopBar
      back={back}
      map={map}
      workspaces={workspaces.data ?? []}
      workspace={ws}
      lens={lens}
      hidden={view?.hidden ?? 0}
      onWorkspace={setChosen}
      onLens={setLens}
    />
  )

  // The key of Level joins map, lens and level, so a change in any of them mounts a new one that
  // fits its cards anew. The selection is left out, since opening a sheet must not move the plane.
  return (
    <View style={{ flex: 1, backgroundColor: theme.canvas }}>
      {view && view.cards.length > 0 && (
        <Level key={[mapKey, lens, level].join()} view={view} selected={selected} onSelect={select} />
      )}
      <CentreNote
        workspaces={workspaces}
        hasWorkspace={ws !== undefined}
        map={{ data: map, error, refetch }}
        isBuilding={actions.busy === 'import'}
        actionError={actions.error}
        onBuild={actions.build}
      />
      {node ? (
        <Scrim onPress={close}>
          <NodeSheet
            node={node}
            hasChildren={blocks.some(({ parent }) => parent === node.id)}
            isExpanding={actions.busy === 'expand'}
            error={actions.error}
            onEnter={() => enter(node.id)}
            onExpand={async () => {
              // This enter belongs to the map on which the press was made, so after a switch of
              // workspace it changes nothing. When the expansion fails, the sheet stays open and
              // shows the error.
              if (await actions.expand(node.id)) enter(node.id)
            }}
            onPropose={() => {
              // Closed first, so that the sheet is not still open when the person returns from the
              // proposal.
              close()
              router.push(links.propose({ node: nodeId, ws, target: node.id }))
            }}
            onClose={close}
          />
          {/* The scrim keeps touches from all beneath it, and the bar stays in use. */}
          {bar}
        </Scrim>
      ) : (
        bar
      )}
    </View>
  )
}
