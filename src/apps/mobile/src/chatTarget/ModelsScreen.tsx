/*
 * Lets a person pick a place and a model, with the controls that belong to the place picked.
 * `useWhere` supplies the places, `WhereSheet` shows them, and its presses go to the chat's
 * execution state or, in the machine scope, to the preferred machine. The parts below read that
 * same state, so a new target swaps the phone's download, the workspaces and the web search in or
 * out. A machine given in the route narrows the list to itself and makes its press do nothing.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { Screen } from '../controls/frame/Screen'
import { useRouteParams } from '../controls/frame/useRouteParams'
import { Icon } from '../controls/Icon'
import { Toggle } from '../controls/inputs/Toggle'
import { useToast } from '../controls/sheets/useToast'
import { Caption, Hint, Txt } from '../controls/Txt'
import { useWakeNode } from '../data/portQueries'
import { chooseNode } from '../data/preferredNode'
import { useWorkspaces } from '../data/workspaceQueries'
import { useT } from '../languages/useT'
import { CapacityButton } from '../limits/CapacityButton'
import { describeError } from '../machines/computer/describeError'
import { isLocalModelId, localModel } from '../models/catalogue'
import { downloadLocalModel, localLLMStore, useLocalLLM } from '../models/localLLM'
import { useModelsCopy } from '../models/modelsCopy'
import { useTheme } from '../theme/useTheme'
import { useChatExecution } from './chatExecution'
import { ChoiceCard, ModelRow, ModelSection } from './choices'
import { chooseModel, type PlaceOption } from './placeOptions'
import { useWhere } from './useWhere'
import { WhereSheet } from './WhereSheet'
import { useWhereWords } from './whereWords'

/**
 * A model whose fit is unknown counts as fitting; only a definite no keeps it from being
 * downloaded.
 */
const mayFit = (phoneModel: string) => localModel(phoneModel).fit?.fits !== false

/**
 * Reads the stores at the time of the press. A computer is set only when it differs from the
 * present one, as choosing it again must keep its workspace. Going to the phone also starts a
 * missing model's download, or retries a failed one; a download under way is left alone.
 */
function moveChatTo({ kind, nodeId }: PlaceOption): void {
  const execution = useChatExecution.getState()
  if (nodeId && nodeId !== execution.nodeId) execution.setComputer(nodeId)
  execution.setTarget(kind)
  const { phase } = localLLMStore.getState()
  const isMissing = phase === 'not_downloaded' || phase === 'error'
  if (kind === 'phone' && isMissing && mayFit(execution.phoneModel)) void downloadLocalModel()
}

/** Where the chat thinks and with which model; or, for the scope "machine", where a piece of work lives. */
export function ModelsScreen() {
  const t = useT()
  const theme = useTheme()
  const { w } = useWhereWords()
  const params = useRouteParams('scope', 'node')
  // Any other value, or none, means the chat.
  const scope = params.scope === 'machine' ? 'machine' : 'chat'
  const isChat = scope === 'chat'
  // The chat ignores a machine named in the route, so its list is never narrowed.
  const fixedNode = isChat ? '' : params.node
  const { now, places, listing } = useWhere(scope, fixedNode)
  const execution = useChatExecution()
  // Null in the machine scope, which hides the download, workspace and web search parts whatever
  // the chat's own target is.
  const target = isChat ? execution.target : null
  const hasNone = !listing.data?.length
  const wake = useWakeNode()
  const toast = useToast()

  // Work on a machine only changes the preferred one and leaves the chat where it is. Places
  // without a machine are passed over in that scope.
  const onPlace = (place: PlaceOption) => {
    if (isChat) moveChatTo(place)
    else if (!fixedNode && place.nodeId) chooseNode(place.nodeId)
  }
  return (
    <Screen title={w('title')} subtitle={w(isChat ? 'subtitleChat' : 'subtitleMachine')} toast={toast}>
      <Screen.Scroll gap={20} top={0} bottom={80}>
        <View style={styles.capacity}>
          <CapacityButton />
        </View>
        <WhereSheet
          scope={scope}
          now={now}
          listing={listing}
          places={fixedNode ? places.filter(({ nodeId }) => nodeId === fixedNode) : places}
          onPlace={onPlace}
          onModel={(place, model) =>
            chooseModel(place, model, execution, (id) => isLocalModelId(id) && mayFit(id))
          }
          onWake={(id) => wake.mutate(id, { onError: (error) => toast.show(describeError(error, t), 'neg') })}
          wakingId={wake.isPending ? wake.variables : null}
        />
        {target === 'phone' && <PhoneDownload modelId={execution.phoneModel} />}
        {target === 'node' && execution.nodeId ? <Workspaces nodeId={execution.nodeId} /> : null}
        {(target === 'phone' || target === 'auto') && <WebSearch />}
        <Button
          variant="ghost"
          icon="grid"
          label={w(hasNone ? 'pair' : 'devices')}
          onPress={() => router.push(hasNone ? '/machine' : '/devices')}
        />
        {isChat && (
          <View style={styles.privacy}>
            <Icon name="shield" color={theme.ink3} />
            <Caption line={17} style={styles.fill}>
              {t('models.privacy')}
            </Caption>
          </View>
        )}
      </Screen.Scroll>
    </Screen>
  )
}

/**
 * Shows what stands between the phone and a usable model. The button stays during a download, as
 * its spinner, with the share below it: a progress of 0.426 reads 43%. After a failure the error
 * stands under a button that can be pressed again.
 */
function PhoneDownload({ modelId }: { modelId: string }) {
  const t = useT()
  const { leadInBrowser } = useModelsCopy()
  const { phase, progress, error } = useLocalLLM()
  const { label, fit } = useLocalLLM(() => localModel(modelId))
  // Stands after the hooks, which have to run in the same order at each drawing even when only the
  // hint is shown.
  if (phase === 'unavailable') return <Hint>{leadInBrowser}</Hint>
  // Without a known fit the download stays enabled, in line with `mayFit`.
  const isTooBig = fit?.fits === false
  // Loading and generating need the model's file, so they count as having it, just as ready does.
  const isThere = phase === 'ready' || phase === 'loading' || phase === 'generating'
  return (
    <>
      {!isThere && (
        <Button
          variant="primary"
          label={t(isTooBig ? 'models.tooBig' : 'pet.downloadModel')}
          disabled={isTooBig}
          loading={phase === 'downloading'}
          onPress={downloadLocalModel}
          style={styles.download}
        />
      )}
      {isTooBig && (
        <Hint role="alert" color="warn">{`${label} · ${fit.text}. ${t('models.tooBigWhy')}`}</Hint>
      )}
      {error ? (
        <Hint role="alert" color="neg">
          {error}
        </Hint>
      ) : null}
      {phase === 'downloading' && (
        <Caption
          font="mono"
          align="center"
        >{`${Math.round(progress * 100)}% · не закрывайте приложение`}</Caption>
      )}
    </>
  )
}

const WORKSPACES_TITLE = 'Рабочий проект на устройстве'

/**
 * Offers the machine's workspaces and stores the pick in the chat's execution state. Rows already
 * fetched stay visible when a later fetch fails, with the hint below them. Waiting is tested
 * before failure and emptiness, because the list defaults to empty until data arrives and would
 * otherwise be reported as having no projects.
 */
function Workspaces({ nodeId }: { nodeId: string }) {
  const { workspaceId, setWorkspace } = useChatExecution()
  const { data: workspaces = [], isPending, isError } = useWorkspaces(nodeId)
  // A row is named by the last part of its path that is not empty: "/home/anna/till/" gives
  // "till". The id stands in when there is no path, or nothing but slashes in it.
  return (
    <ModelSection title={WORKSPACES_TITLE}>
      {workspaces.length > 0 && (
        <ChoiceCard name={WORKSPACES_TITLE}>
          {workspaces.map(({ id, path, branch }) => (
            <ModelRow
              key={id}
              label={path?.split('/').findLast(Boolean) ?? id}
              note={path || branch}
              selected={id === workspaceId}
              onPress={() => setWorkspace(id)}
            />
          ))}
        </ChoiceCard>
      )}
      {isPending ? (
        <Hint>Загружаем проекты…</Hint>
      ) : isError ? (
        <Hint>Устройство недоступно. Выбор проекта сохранён.</Hint>
      ) : workspaces.length === 0 ? (
        <Hint>На устройстве пока нет подключённых проектов.</Hint>
      ) : null}
    </ModelSection>
  )
}

/**
 * Phone and auto share this one switch; it is kept in the chat's execution state, so it holds when
 * the target moves between them.
 */
function WebSearch() {
  const t = useT()
  const { surface, hairline, radii, accentText, ink3 } = useTheme()
  const { onlineSearch, setOnlineSearch } = useChatExecution()
  return (
    <ModelSection title={t('models.webSearch')}>
      <View
        style={[styles.card, { backgroundColor: surface, borderColor: hairline, borderRadius: radii.lg }]}
      >
        <Icon name="generic" size={20} color={onlineSearch ? accentText : ink3} />
        <View style={styles.fill}>
          <Txt font="semibold" size={15}>
            {t('models.searchLocal')}
          </Txt>
          <Caption color="ink2" line={16}>
            {t('models.searchNote')}
          </Caption>
        </View>
        <Toggle label={t('models.searchLocal')} value={onlineSearch} onChange={setOnlineSearch} />
      </View>
    </ModelSection>
  )
}

/**
 * The negative margin under the capacity button takes 12 from the scroll's gap of 20, leaving 8
 * above the sheet.
 */
const styles = StyleSheet.create({
  capacity: { flexDirection: 'row', justifyContent: 'flex-end', marginBottom: -12 },
  download: { alignSelf: 'stretch' },
  card: { padding: 16, borderWidth: 1, flexDirection: 'row', alignItems: 'center', gap: 12 },
  privacy: { paddingHorizontal: 4, flexDirection: 'row', gap: 10 },
  fill: { flex: 1, gap: 2 },
})
