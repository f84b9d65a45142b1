import { VIDEO_UPLOAD_MAX_SECONDS } from '@fendles/core/limits/limits'
import { getDocumentAsync } from 'expo-document-picker'
import {
  getPendingResultAsync,
  type ImagePickerOptions,
  type ImagePickerResult,
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync,
  UIImagePickerPreferredAssetRepresentationMode,
} from 'expo-image-picker'
import { Platform } from 'react-native'
import type { FilePicker, PickedSource } from './filePort'
import { measurePicture } from './measurePicture'

const ORIGINALS: ImagePickerOptions = { mediaTypes: ['images', 'videos'], quality: 1 }

export const filePicker: FilePicker = {
  mayOpen: () => true,

  async pictures() {
    const picked = await launchImageLibraryAsync({
      ...ORIGINALS,
      allowsMultipleSelection: true,
      orderedSelection: true,
      // Browsers and Android phones can't show the formats in which iPhones store photos and videos.
      preferredAssetRepresentationMode: UIImagePickerPreferredAssetRepresentationMode.Compatible,
    })
    return sourcesOf(picked)
  },

  camera: () => takeWithCamera(ORIGINALS),
  // When asked for both photos and videos, Android's camera only takes photos. So videos are requested separately.
  film:
    Platform.OS === 'android'
      ? () => takeWithCamera({ ...ORIGINALS, mediaTypes: ['videos'] })
      : null,

  async documents() {
    const { assets } = await getDocumentAsync({ multiple: true })
    const sources = (assets ?? []).map(async ({ uri, name, mimeType, size }) => {
      const mime = mimeType ?? null
      const measures = await measurePicture(uri, mime)
      return { address: uri, name, mime, byteSize: size ?? null, ...measures }
    })
    return Promise.all(sources)
  },

  async undelivered() {
    const result = await getPendingResultAsync()
    return result && 'assets' in result ? sourcesOf(result) : []
  },
}

async function takeWithCamera(options: ImagePickerOptions): Promise<PickedSource[] | null> {
  const { granted } = await requestCameraPermissionsAsync()
  if (!granted) return null
  const limited = { ...options, videoMaxDuration: VIDEO_UPLOAD_MAX_SECONDS }
  return sourcesOf(await launchCameraAsync(limited))
}

function sourcesOf({ assets }: ImagePickerResult): PickedSource[] {
  return (assets ?? []).map(({ uri, fileName, mimeType, fileSize, width, height, duration }) => ({
    address: uri,
    name: fileName ?? null,
    mime: mimeType ?? null,
    byteSize: fileSize ?? null,
    width: width || null,
    height: height || null,
    durationMs: duration ?? null,
  }))
}
