import { Image } from 'react-native'
import { UNMEASURED } from './filePort'

/** For pictures of which the phone tells nothing: measured, they have their room before they show. */
export async function measurePicture(address: string, mime: string | null) {
  if (!mime?.startsWith('image/')) return UNMEASURED
  try {
    return { ...UNMEASURED, ...(await Image.getSize(address)) }
  } catch {
    // The phone can't draw it; the file is kept all the same.
    return UNMEASURED
  }
}
