/*
 * Turns a stored layout into components. The layout is planned first, with a test for the kinds
 * that have a renderer, and each planned brick is then looked up by its kind and drawn, or
 * replaced by a box that names the unknown kind. Props arrive as unchecked fields, so each
 * renderer reads them through helpers and falls back where a value is missing or of the wrong
 * type.
 */
import { type Fields, fieldsOf } from '@corvane/core/json'
import { filled, rows, text } from '@corvane/core/read'
import { planSurface, type SurfaceBrick } from '@corvane/core/surfaces/surface'
import { router } from 'expo-router'
import type { ComponentType } from 'react'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { ListItem } from '../controls/cards/ListItem'
import { isInAppPath } from '../controls/frame/links'
import { Hint, Txt } from '../controls/Txt'
import { useT } from '../languages/useT'
import { openOutside } from '../platform/links'
import { logFailure } from '../service/failure'
import { useTheme } from '../theme/useTheme'
import { CallPeopleBrick } from './CallPeopleBrick'

interface BrickProps {
  props: Fields
}

const NO_WORDS = '—'
const OPENS_OUTSIDE = /^(?:https?|mailto|tel):/i

const TextBrick = ({ props }: BrickProps) => (
  <Txt size={15} line={22}>
    {text(props.text)}
  </Txt>
)

const ListBrick = ({ props }: BrickProps) => (
  <View style={styles.list}>
    {rows(fieldsOf)(props.items).map((item, index) => (
      <ListItem
        // biome-ignore lint/suspicious/noArrayIndexKey: entries have nothing but their place
        key={index}
        title={text(item.title) ?? NO_WORDS}
        subtitle={filled(item.subtitle)}
        leading={text(item.icon) ?? ''}
      />
    ))}
  </View>
)

/** A stranger may have made the surface, so its links may open only the app's screens, the web, mail and the dialler. */
function follow(props: Fields): void {
  const href = text(props.href) ?? ''
  const url = text(props.url) ?? ''
  if (isInAppPath(href)) router.push(href)
  else if (OPENS_OUTSIDE.test(url)) openOutside(url).catch((failure) => logFailure('surface', failure))
}

const ButtonBrick = ({ props }: BrickProps) => (
  <Button label={text(props.label) ?? NO_WORDS} onPress={() => follow(props)} />
)

function UnknownBrick({ kind }: { kind: string }) {
  const t = useT()
  const theme = useTheme()
  return (
    <View style={[styles.unknown, { borderColor: theme.borderStrong }]}>
      <Txt font="mono" size={12} color="ink2">
        {kind}
      </Txt>
      <Hint>{t('surface.brickUnknown')}</Hint>
    </View>
  )
}

/**
 * A Map and not a plain object, because kinds come from the layout: on an object, the kind
 * "constructor" would find an inherited function and be taken for a renderer.
 */
const RENDERERS = new Map<string, ComponentType<BrickProps>>([
  ['text', TextBrick],
  ['list', ListBrick],
  ['button', ButtonBrick],
  ['call.people', CallPeopleBrick],
])

export function SurfaceView({ layout }: { layout: readonly SurfaceBrick[] }) {
  return (
    <View style={styles.slots}>
      {planSurface(layout, (kind) => RENDERERS.has(kind)).map(({ key, brick }) => {
        const Brick = RENDERERS.get(brick.kind)
        return (
          <View key={key}>
            {Brick ? <Brick props={brick.props ?? {}} /> : <UnknownBrick kind={brick.kind} />}
          </View>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  slots: { gap: 12 },
  list: { gap: 6 },
  unknown: { gap: 4, padding: 14, borderWidth: 1, borderRadius: 16, borderStyle: 'dashed' },
})
