import * as Y from 'yjs'

/** Smaller documents aren't cached, because they load quickly. */
const MIN_BYTES = 50_000
/** The total size of all cached states. An open document uses about fifty times as much memory as its state. */
const MAX_BYTES = 4_000_000

/** A Yjs update without any change. */
export const EMPTY_UPDATE = Uint8Array.of(0, 0)

type OpenDocument = { state: Uint8Array; document: Y.Doc }

let open: OpenDocument[] = []

/** Uses the cached document if there is one, because a document with many edits loads slowly. */
export function openDocument(state: Uint8Array): Y.Doc {
  const cached = open.find((one) => isSame(one.state, state))
  if (cached) {
    // Removed from the cache: if a change fails halfway, the document no longer matches `state`.
    open = open.filter((one) => one !== cached)
    return cached.document
  }
  // Without this id, Yjs would create a random one, which takes time and isn't needed here.
  const document = new Y.Doc({ guid: 'note' })
  Y.applyUpdate(document, state)
  return document
}

/** The caller must not use the document afterwards. */
export function cacheDocument(document: Y.Doc, state: Uint8Array): void {
  if (state.length < MIN_BYTES || state.length > MAX_BYTES) return
  open.push({ state, document })
  let bytes = open.reduce((sum, one) => sum + one.state.length, 0)
  while (bytes > MAX_BYTES) bytes -= open.shift()?.state.length ?? 0
}

function isSame(a: Uint8Array, b: Uint8Array): boolean {
  return a.length === b.length && Buffer.compare(a, b) === 0
}
