/*
 * Shows the one pult that the route's `id` names, with its tiles in rows and its tools as chips.
 * The pult comes from `usePults`; the model derives the rows, the tools and the target of a press.
 * Tiles receive `go` as a prop and chips call it directly, so routes, outside links and the notice
 * for desktop-only things behave alike for both.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { leaveScreen } from '../controls/frame/leaveScreen'
import { Screen } from '../controls/frame/Screen'
import { useRouteParams } from '../controls/frame/useRouteParams'
import { Press } from '../controls/Press'
import { pressFill } from '../controls/pressFill'
import { useToast } from '../controls/sheets/useToast'
import { Txt } from '../controls/Txt'
import { openOutside } from '../platform/links'
import { useTheme } from '../theme/useTheme'
import { usePultCopy } from './pultCopy'
import { PHONE_PULT, type PultTarget, pultTools, tileRows, toolTarget } from './pultModel'
import { Tile } from './Tile'
import { usePults } from './usePults'

const NOTICE_MS = 2200

/** One pult: its tiles in rows, and its tools as chips below them. */
export function PultScreen() {
  const theme = useTheme()
  const copy = usePultCopy()
  const toast = useToast({ showMs: NOTICE_MS })
  const { id } = useRouteParams('id')
  const { pults, loading } = usePults()
  // An id that is not found gives null while the list loads, and the built-in pult afterwards. A
  // link to `shop` therefore draws an empty frame first, and falls back to `phone` only once the
  // list has settled without it.
  const pult = pults.find((one) => one.id === id) ?? (loading ? null : PHONE_PULT)
  const tools = pult ? pultTools(pult) : []

  // A link that fails to open and a target that exists only on the computer both end in a toast,
  // so the person stays on this screen and learns why nothing opened.
  function go(target: PultTarget): void {
    if (target.kind === 'route') router.push(target.href)
    else if (target.kind === 'url') openOutside(target.url).catch(() => toast.show(copy.linkFailed, 'neg'))
    else toast.show(copy.onComputer, 'neg')
  }

  return (
    <Screen
      title={pult?.name ?? copy.pult}
      subtitle={pult?.desc}
      onBack={() => leaveScreen('/pults')}
      toast={toast}
    >
      {pult && (
        <Screen.Scroll gap={10}>
          {tileRows(pult.mobile?.tiles ?? []).map((row) => (
            <View key={row[0]?.id} style={styles.row}>
              {row.map((tile) => (
                <Tile key={tile.id} tile={tile} doc={pult} go={go} />
              ))}
            </View>
          ))}
          {tools.length > 0 && (
            <View style={styles.chips}>
              {tools.map((tool) => (
                <Press
                  key={tool.id}
                  onPress={() => go(toolTarget(tool))}
                  style={(state) => [
                    styles.chip,
                    { borderColor: theme.border, backgroundColor: pressFill(theme, state) },
                  ]}
                >
                  <Txt font="mono" size={12}>
                    {tool.name}
                  </Txt>
                </Press>
              ))}
            </View>
          )}
        </Screen.Scroll>
      )}
    </Screen>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 10 },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginTop: 6 },
  chip: { minHeight: 44, paddingHorizontal: 16, borderWidth: 1, borderRadius: 22, justifyContent: 'center' },
})
