/*
 * Shows one file of a workspace, choosing the viewer by its path and then by its content. Raster
 * images are fetched as pictures; everything else, SVG included, is fetched as text and then
 * measured. Content over the limit ends in a notice instead of a viewer.
 */
import { utf8ByteLength } from '@corvane/core/utf8'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Screen } from '../controls/frame/Screen'
import { Loaded, Loading } from '../controls/Loaded'
import { useFileContent } from '../data/workspaceQueries'
import { useT } from '../languages/useT'
import { isImagePath, isProbablyBinary, isSvgPath, MAX_TEXT_BYTES } from './fileModel'
import { NumberedLines } from './NumberedLines'
import { Plaque, SizeCap, TooBig } from './notices'
import { Picture } from './Picture'
import { type FilePlace, useImage } from './queries'
import { SvgPicture } from './SvgPicture'

export function FileView(place: FilePlace) {
  // An SVG is an image by its path but arrives as text, so it has to be kept out of the raster
  // branch.
  return isImagePath(place.path) && !isSvgPath(place.path) ? (
    <RasterView {...place} />
  ) : (
    <TextView {...place} />
  )
}

function TextView({ node, workspace, path }: FilePlace) {
  const t = useT()
  return (
    <Loaded
      query={useFileContent(node, workspace, path)}
      loading={<Loading text={t('files.file.loading')} />}
      failed={() => <Plaque title={t('files.file.error')} />}
    >
      {(text) => <TextFile path={path} text={text} />}
    </Loaded>
  )
}

function TextFile({ path, text }: { path: string; text: string }) {
  const t = useT()
  const bytes = utf8ByteLength(text)
  // The order matters. Size comes first, so no viewer gets an oversized text, and it counts bytes:
  // 256,000 times "é" is 512,000. SVG comes before the binary check, so an SVG holding a NUL is
  // still drawn.
  if (bytes > MAX_TEXT_BYTES) return <TooBig bytes={bytes} />
  if (isSvgPath(path)) {
    return (
      <Framed bytes={bytes}>
        <SvgPicture key={text} xml={text} label={path} />
      </Framed>
    )
  }
  if (isProbablyBinary(text)) return <Plaque title={t('files.binary')} note={t('files.binary.note')} />
  return <NumberedLines text={text} bytes={bytes} />
}

function RasterView(place: FilePlace) {
  const t = useT()
  return (
    <Loaded query={useImage(place)} failed={() => <Plaque title={t('files.image.error')} />}>
      {({ size, uri }) =>
        uri ? (
          <Framed bytes={size}>
            <Picture uri={uri} label={place.path} />
          </Framed>
        ) : (
          <TooBig bytes={size} />
        )
      }
    </Loaded>
  )
}

/**
 * The fixed frame height is needed: `Picture` is 100% high, which has no meaning inside a scroll
 * of open height.
 */
function Framed({ bytes, children }: { bytes: number; children: ReactNode }) {
  return (
    <Screen.Scroll gutter={0} top={16}>
      <View style={styles.frame}>{children}</View>
      <SizeCap bytes={bytes} />
    </Screen.Scroll>
  )
}

const styles = StyleSheet.create({ frame: { height: 320, marginHorizontal: 16, justifyContent: 'center' } })
