import { sha256Hex } from './digests'
import { collapseWhitespace } from './textFolding'

/** Ignores changes in spacing. */
export function machineTextHash(text: string): string {
  return sha256Hex(collapseWhitespace(text))
}
