import * as Y from 'yjs'

/** What a document has and its copy elsewhere lacks; null where that is nothing. */
export function lackingIn(copy: Uint8Array, document: Y.Doc): Uint8Array | null {
  const update = Y.encodeStateAsUpdate(document, Y.encodeStateVectorFromUpdate(copy))
  return Y.decodeUpdate(update).structs.length > 0 ? update : null
}
