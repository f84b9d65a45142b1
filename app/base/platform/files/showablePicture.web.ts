import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import { askWorker } from '../askWorker.web'

/** One photo at a time, because each needs some hundred megabytes of memory. */
const inTurn = createSerialQueue()

/**
 * Most browsers can't show HEIC, the format of iPhones. For such a photo, this returns the address of a JPEG. The decoder
 * is only loaded then, and this fails if it can't be loaded. A broken picture keeps its address.
 */
export async function showablePicture(address: string): Promise<string> {
  const picture = new Image()
  picture.src = address
  const isShowable = await picture.decode().then(
    () => true,
    () => false,
  )
  if (isShowable) return address
  const jpeg = await inTurn(() => askWorker<Blob | null>('/@heic/heicWorker.js', address))
  return jpeg ? URL.createObjectURL(jpeg) : address
}
