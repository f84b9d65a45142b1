import { sha256Hex } from './digests'
import { collapseWhitespace } from './textFolding'

/** A fingerprint of machine-written text that ignores changes in spacing. */
export function machineTextHash(text: string): string {
  return sha256Hex(collapseWhitespace(text))
}
