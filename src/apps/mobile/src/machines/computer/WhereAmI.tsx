/*
 * Tells which space the listed machines belong to and offers a way into the person's other spaces.
 * One query gives the current space and the others; its data fills a single hint line and, below
 * that, a press row for each other space that has an id. All rows share one mutation, so its
 * pending state marks every row busy, while its variables pick out the pressed row to dim and
 * disable.
 */
import { useMutation } from '@tanstack/react-query'
import { StyleSheet } from 'react-native'
import { Press } from '../../controls/Press'
import { Hint } from '../../controls/Txt'
import { useNodePlace } from '../../data/portQueries'
import { counted } from '../../languages/counted'
import { useLang, useT } from '../../languages/useT'
import { logFailure } from '../../service/failure'
import { useSession } from '../../session/sessionStore'

/** Which space's machines these are, and the way to those in the person's other spaces. */
export function WhereAmI() {
  const t = useT()
  const lang = useLang()
  const { switchOrganization } = useSession()
  // Until the query has data, the space is undefined and the list empty, so nothing is drawn
  // instead of a wrong place.
  const { workspace, elsewhere = [] } = useNodePlace().data ?? {}
  const move = useMutation({
    mutationFn: (id: string) => switchOrganization(id),
    onError: (failure) => logFailure('machine', failure),
  })
  // Stays below the hooks, because React needs them to run in the same order on each render.
  if (!workspace && !elsewhere.length) return null

  const personal = t('conn.herePersonal')
  // A space without an id is still counted in this line, though it gets no row to press.
  const others = elsewhere.map(({ devices, name }) => {
    const machines =
      devices === 1 ? `1 ${t('conn.elsewhereOne')}` : counted(devices, 'conn.elsewhereMany', lang)
    return `${machines} ${t('conn.fromSpace')} ${name || personal}`
  })
  return (
    <>
      <Hint>{[`${t('conn.here')} ${workspace?.name || personal}`, ...others].join(' · ')}</Hint>
      {elsewhere.map(({ id, name }) =>
        id ? (
          <Press
            key={id}
            busy={move.isPending}
            disabled={move.isPending && move.variables === id}
            onPress={() => move.mutate(id)}
            style={({ pressed }) => [
              styles.line,
              (pressed || (move.isPending && move.variables === id)) && styles.dimmed,
            ]}
          >
            <Hint font="medium" color="accentText">
              {`${t('conn.elsewhereGo')} ${name ?? ''}`.trim()}
            </Hint>
          </Press>
        ) : null,
      )}
    </>
  )
}

const styles = StyleSheet.create({
  line: { alignSelf: 'flex-start', minHeight: 34, justifyContent: 'center' },
  dimmed: { opacity: 0.5 },
})
