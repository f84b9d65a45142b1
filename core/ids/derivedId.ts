import { bytesToHex, sha1, utf8Bytes } from './digests'
import { idFrom } from './recordId'

const MEMO_LIMIT = 200_000
const idsByName = new Map<string, string>()

/** Derives an id from a name. All devices and the server get the same id, so they create one row instead of several. */
export function derivedId<Id extends string>(name: string): Id {
  const cached = idsByName.get(name)
  if (cached) return idFrom<Id>(cached)
  const hex = bytesToHex(sha1(utf8Bytes(name)))
  // Ids must be valid UUIDs. The "5" and `variant` mark one that was derived with SHA-1.
  const variant = ((Number.parseInt(hex.charAt(16), 16) & 3) | 8).toString(16)
  const id = [
    hex.slice(0, 8),
    hex.slice(8, 12),
    `5${hex.slice(13, 16)}`,
    variant + hex.slice(17, 20),
    hex.slice(20, 32),
  ].join('-')
  if (idsByName.size >= MEMO_LIMIT) idsByName.clear()
  idsByName.set(name, id)
  return idFrom<Id>(id)
}
