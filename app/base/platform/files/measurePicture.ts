import { Image } from 'react-native'
import { UNMEASURED } from './filePort'

/** Measures images, so that layouts can reserve space for them. */
export async function measurePicture(address: string, mime: string | null) {
  if (!mime?.startsWith('image/')) return UNMEASURED
  try {
    return { ...UNMEASURED, ...(await Image.getSize(address)) }
  } catch {
    // The phone can't decode this image, but it can be added anyway.
    return UNMEASURED
  }
}
