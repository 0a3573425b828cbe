import { fileAddress } from '@corvane/core/fileAddress'
import { getDocumentAsync } from 'expo-document-picker'
import {
  CameraType,
  type ImagePickerAsset,
  type ImagePickerOptions,
  launchCameraAsync,
  launchImageLibraryAsync,
  UIImagePickerPreferredAssetRepresentationMode,
} from 'expo-image-picker'
import { Platform } from 'react-native'

// The system's pickers; in a browser, its file dialog. What they give is temporary: copy what must stay.

interface PickedDocument {
  uri: string
  name: string
  mimeType: string | null
  size: number | null
  /** The file itself, in a browser. */
  blob?: Blob
}

/** One file of these media types, copied into the cache; null when the person cancels. */
export async function pickDocument(types: readonly string[] = ['*/*']): Promise<PickedDocument | null> {
  const { assets } = await getDocumentAsync({ type: [...types], copyToCacheDirectory: true, base64: false })
  if (!assets?.[0]) return null
  const { uri, name, mimeType, size, file } = assets[0]
  return { uri, name, mimeType: mimeType || null, size: size ?? null, ...(file && { blob: file }) }
}

export interface MediaRequest {
  /** The camera needs its permission first; the photo library needs none. */
  from: 'camera' | 'library'
  /** Pictures unless given. */
  kinds?: ('images' | 'videos')[]
  /** From 0 to 1; 1 unless given. */
  quality?: number
  /** Gives each picture as base64 text too. */
  base64?: boolean
  /** How many the library may give; 1 unless given. */
  limit?: number
  lens?: 'front' | 'back'
}

export interface PickedMedia {
  uri: string
  type: 'image' | 'video'
  fileName: string | null
  /** Of the base64 text, when that was asked for. */
  mimeType: string | null
  fileSize: number | null
  width: number
  height: number
  base64: string | null
  /** The file itself, in a browser. */
  blob?: Blob
}

/** How a JPEG begins as base64 text. Android compresses a picture to one, yet gives the media type of the original. */
const JPEG_START = '/9j/'

/** Android turns a compressed picture into a JPEG, unless it is a PNG, yet gives the name and type of the original. */
function asCompressed({ fileSize, ...asset }: ImagePickerAsset): ImagePickerAsset {
  if (asset.mimeType === 'image/png' || asset.mimeType === 'image/jpeg') return asset
  return { ...asset, mimeType: 'image/jpeg', fileName: asset.fileName?.replace(/(\.\w+)?$/, '.jpg') }
}

/** A browser's picker gives an address under which the scripts of an SVG could run as the app's own. */
async function addressOf({ uri, file }: ImagePickerAsset): Promise<string> {
  if (!file) return uri
  URL.revokeObjectURL(uri)
  return fileAddress(file)
}

/** Pictures or videos, without an editing step and in their most common encoding; none when the person cancels. */
export async function pickMedia(request: MediaRequest): Promise<PickedMedia[]> {
  const { from, kinds = ['images'], quality = 1, base64 = false, limit = 1, lens } = request
  const options: ImagePickerOptions = {
    mediaTypes: kinds,
    quality,
    base64,
    allowsEditing: false,
    preferredAssetRepresentationMode: UIImagePickerPreferredAssetRepresentationMode.Compatible,
    cameraType: lens === 'front' ? CameraType.front : CameraType.back,
    ...(limit > 1 && { allowsMultipleSelection: true, selectionLimit: limit }),
  }
  const { assets } = await (from === 'camera' ? launchCameraAsync(options) : launchImageLibraryAsync(options))
  const compresses = Platform.OS !== 'web' && quality < 1
  const picked = (assets ?? []).map((asset) =>
    compresses && asset.type === 'image' ? asCompressed(asset) : asset,
  )
  // A browser's dialog knows no limit.
  const taken = picked.slice(0, limit)
  const addresses = await Promise.all(taken.map(addressOf))
  return taken.map((asset, index) => ({
    uri: addresses[index]!,
    type: asset.type === 'video' ? 'video' : 'image',
    fileName: asset.fileName || null,
    mimeType: asset.base64?.startsWith(JPEG_START) ? 'image/jpeg' : asset.mimeType || null,
    fileSize: asset.fileSize ?? null,
    width: asset.width,
    height: asset.height,
    base64: asset.base64 ?? null,
    ...(asset.file && { blob: asset.file }),
  }))
}
