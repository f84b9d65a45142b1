import * as Y from 'yjs'

/** The changes that a copy of a document is missing, or null if there are none. */
export function missingUpdate(copy: Uint8Array, document: Y.Doc): Uint8Array | null {
  const update = Y.encodeStateAsUpdate(document, Y.encodeStateVectorFromUpdate(copy))
  const { structs, ds } = Y.decodeUpdate(update)
  // Every update contains all deletions, so compare them.
  const isSame = structs.length === 0 && Y.equalDeleteSets(ds, Y.decodeUpdate(copy).ds)
  return isSame ? null : update
}
