import * as Y from 'yjs'

/** The changes that a copy of a document is missing. Null if there are none. */
export function missingUpdate(copy: Uint8Array, document: Y.Doc): Uint8Array | null {
  const update = Y.encodeStateAsUpdate(document, Y.encodeStateVectorFromUpdate(copy))
  return Y.decodeUpdate(update).structs.length > 0 ? update : null
}
