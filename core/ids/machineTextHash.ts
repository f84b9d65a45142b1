// Nothing uses this yet.

import { sha256Hex } from './digests'
import { collapseWhitespace } from './textFolding'

/** Hashes text that a program wrote into a note. Line breaks and repeated spaces count as one space. */
export function machineTextHash(text: string): string {
  return sha256Hex(collapseWhitespace(text))
}
