/*
 * Looks a surface up by its typed code, shows the answer as a preview, and installs that preview
 * under a name the person may change. An answer either fills the preview or turns on the not-found
 * hint, and an edit of the code clears both. The code and the name are held by useTyped, so they
 * outlive a closed screen until forget clears them. Leaving is left to an effect, because an
 * install may end while another screen is on top.
 */
import type { SurfacePreview } from '@corvane/core/surfaces/surface'
import { useIsFocused } from 'expo-router'
import { useEffect, useState } from 'react'
import { StyleSheet } from 'react-native'
import { Announcement } from '../controls/Announcement'
import { Button } from '../controls/Button'
import { ListItem } from '../controls/cards/ListItem'
import { leaveScreen } from '../controls/frame/leaveScreen'
import { Screen } from '../controls/frame/Screen'
import { Field } from '../controls/inputs/Field'
import { Appear } from '../controls/motion/Appear'
import { Hint } from '../controls/Txt'
import { counted } from '../languages/counted'
import { useLang, useT } from '../languages/useT'
import { useGoingBack, useTyped } from '../session/typed'
import { useTheme } from '../theme/useTheme'
import { useFindSurface, useInstallSurface } from './queries'

/** Finds a surface by its share code and installs it. */
export function AddSurfaceScreen() {
  const t = useT()
  const lang = useLang()
  const theme = useTheme()
  const finding = useFindSurface()
  const installing = useInstallSurface()
  const [code, setCode] = useTyped('surface code', '')
  const [preview, setPreview] = useState<SurfacePreview | null>(null)
  // The key carries the preview's code, so a name typed for one surface is not offered for
  // another. Once qrst-7k9m is found the key is "surface name qrst-7k9m", and finding the same
  // code again brings the typed name back.
  const [name, setName] = useTyped(`surface name ${preview?.code}`, preview?.name ?? '')
  const [isNotFound, setIsNotFound] = useState(false)
  const [isInstalled, setIsInstalled] = useState(false)

  // This screen closes, and not one that the person has opened above it meanwhile.
  const isFocused = useIsFocused()
  useEffect(() => {
    // An install that ends while the screen is covered waits here: the effect runs again when the
    // focus returns.
    if (isInstalled && isFocused) leaveScreen()
  }, [isInstalled, isFocused])

  function show(found: SurfacePreview | null) {
    setPreview(found)
    setIsNotFound(!found)
  }

  function forget() {
    setCode('')
    setName(preview?.name ?? '')
  }
  useGoingBack(forget)

  function type(next: string) {
    // The answer for the code before must not stand under this one.
    finding.reset()
    setCode(next)
    setPreview(null)
    setIsNotFound(false)
  }

  function find() {
    // The keyboard's submit comes here without passing the button, so a lookup that is still on
    // its way has to be noticed here.
    if (finding.isPending) return
    setIsNotFound(false)
    finding.mutate(code, { onSuccess: (answer) => show(answer.found ? answer.surface : null) })
  }

  function install() {
    if (!preview || installing.isPending) return
    // Sends the preview's code and not the text in the field: typed as "QRST 7K9M", it goes out as
    // qrst-7k9m.
    installing.mutate(
      { code: preview.code, name },
      {
        onSuccess: ({ found }) => {
          // The surface can vanish between the lookup and the install. The preview then gives way
          // to the hint, while the typed code stays for another try.
          if (!found) return show(null)
          forget()
          setIsInstalled(true)
        },
      },
    )
  }

  return (
    <Screen title={t('surface.add')}>
      <Screen.Scroll>
        <Field
          label={t('surface.codeLabel')}
          placeholder={t('surface.codeHint')}
          value={code}
          onChangeText={type}
          onSubmit={find}
          autoCapitalize="none"
          autoCorrect={false}
        />
        <Button label={t('surface.find')} loading={finding.isPending} onPress={find} />
        {isNotFound && (
          <Hint role="alert" align="center">
            {t('surface.notFound')}
          </Hint>
        )}
        <Announcement text={preview?.name ?? ''} />
        {preview && (
          <Appear style={[styles.card, { backgroundColor: theme.surface, borderColor: theme.border }]}>
            <ListItem
              title={preview.name}
              subtitle={`${counted(preview.bricks, 'surface.bricks', lang)} · ${preview.code}`}
              leading={preview.icon}
              tone="accent"
              style={styles.head}
            />
            <Field
              label={t('surface.nameLabel')}
              placeholder={t('surface.nameHint')}
              value={name}
              onChangeText={setName}
              onSubmit={install}
            />
            <Button
              variant="primary"
              label={t('surface.install')}
              loading={installing.isPending}
              onPress={install}
              style={styles.add}
            />
          </Appear>
        )}
      </Screen.Scroll>
    </Screen>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12, marginTop: 8, padding: 14, borderWidth: 1, borderRadius: 18 },
  head: {
    minHeight: 0,
    paddingVertical: 0,
    paddingHorizontal: 0,
    borderWidth: 0,
    backgroundColor: 'transparent',
  },
  add: { alignSelf: 'stretch' },
})
