import * as Y from 'yjs'

/** Smaller ones are read anew in no time. */
const MIN_BYTES = 50_000
/** Of all states together. An open document takes up some fifty times as much. */
const MAX_BYTES = 4_000_000

type OpenDocument = { state: Uint8Array; document: Y.Doc }

let open: OpenDocument[] = []

/**
 * The document that this state stands for. To read one with a hundred thousand edits takes much
 * longer than to add a letter, so those in which somebody writes stay open (`keepOpen`).
 */
export function openDocument(state: Uint8Array): Y.Doc {
  const known = open.find((one) => isSame(one.state, state))
  if (known) {
    // Whoever changes it has it alone, as the change may fail.
    open = open.filter((one) => one !== known)
    return known.document
  }
  // Only documents that travel need a name of their own, and drawing one takes time.
  const document = new Y.Doc({ guid: 'note' })
  Y.applyUpdate(document, state)
  return document
}

/** Nobody else may use the document any more. */
export function keepOpen(document: Y.Doc, state: Uint8Array): void {
  if (state.length < MIN_BYTES || state.length > MAX_BYTES) return
  open.push({ state, document })
  let bytes = open.reduce((sum, one) => sum + one.state.length, 0)
  while (bytes > MAX_BYTES) bytes -= open.shift()?.state.length ?? 0
}

function isSame(a: Uint8Array, b: Uint8Array): boolean {
  return a.length === b.length && Buffer.compare(a, b) === 0
}
