import { askWorker } from '../askWorker.web'

/**
 * Reads the QR codes in a picture. The decoder comes with the app, because the camera package would
 * load one from another site.
 */
export function readCodes(address: string): Promise<string[]> {
  return askWorker('/@codes/codeWorker.js', address)
}
