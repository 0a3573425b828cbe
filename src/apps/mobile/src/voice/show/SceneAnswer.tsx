/*
 * Draws the answer from the state of `useScene` and keeps none of its own. The phase picks the
 * mascot's face, while the scene, the lines, the error and the timings appear once they are there,
 * whatever the phase. That is why the lines stay in view after a stop, which changes the phase
 * alone.
 */
import { StyleSheet, View } from 'react-native'
import { Chip } from '../../controls/Chip'
import { Appear } from '../../controls/motion/Appear'
import { Caption, Hint, Txt } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { Buddy } from '../../mascot/Buddy'
import type { SceneState } from './useScene'

/**
 * A failure shares the face `idle`; the mood `warn` is what tells the two apart.
 */
const FACES = { idle: 'idle', sending: 'thinking', talking: 'speaking', done: 'win', error: 'idle' } as const

/**
 * Only "offline" has a text of its own. Other errors, the service's own words included, are shown
 * as the general failure.
 */
export function SceneAnswer({ phase, scene, lines, ms, error }: SceneState) {
  const t = useT()
  return (
    <View style={styles.answer}>
      <Buddy
        size={120}
        halo
        blink
        state={FACES[phase]}
        mood={phase === 'error' ? 'warn' : 'calm'}
        style={styles.buddy}
      />
      {!!scene && <Chip label={scene} style={styles.scene} />}
      {phase === 'sending' && <Hint>{t('show.sending')}</Hint>}
      {lines.map((line, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: lines are only ever added at the end
        <Appear key={place}>
          <Txt selectable size={16} line={23} align="center">
            {line}
          </Txt>
        </Appear>
      ))}
      {error && (
        <Txt role="alert" size={13.5} line={19} color="neg" align="center">
          {t(error === 'offline' ? 'show.offline' : 'show.failed')}
        </Txt>
      )}
      {ms && (
        <Caption font="mono" size={11} align="center">
          {`${t('show.firstSound', { ms: ms.firstSound })} · ${t('show.total', { ms: ms.total })}`}
        </Caption>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  answer: { alignItems: 'center', gap: 10 },
  buddy: { marginVertical: 16 },
  scene: { alignSelf: 'center', maxWidth: '100%' },
})
