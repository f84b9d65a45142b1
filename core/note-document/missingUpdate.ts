import * as Y from 'yjs'

/** Another copy of a document. `update` must come from `Y.encodeStateAsUpdate`, which always includes all deletions. */
type Copy = { stateVector: Uint8Array; update: Uint8Array }

/** Everything in the document that the copy lacks. Null if it lacks nothing. */
export function missingUpdate(document: Y.Doc, { stateVector, update }: Copy): Uint8Array | null {
  const missing = Y.encodeStateAsUpdate(document, stateVector)
  const { structs, ds: deletedHere } = Y.decodeUpdate(missing)
  // The state vector doesn't cover deletions.
  const { ds: deletedInCopy } = Y.decodeUpdate(update)
  const lacksDeletions = !Y.equalDeleteSets(
    deletedInCopy,
    Y.mergeDeleteSets([deletedInCopy, deletedHere]),
  )
  return structs.length > 0 || lacksDeletions ? missing : null
}
