import { Awareness, applyAwarenessUpdate, encodeAwarenessUpdate } from 'y-protocols/awareness'
import * as Y from 'yjs'

/** A note on one device: its document, and where other people's cursors are. */
export type SampleNote = { document: Y.Doc; awareness: Awareness }

export function sampleNote(state: Uint8Array): SampleNote {
  const document = new Y.Doc()
  Y.applyUpdate(document, state)
  const awareness = new Awareness(document)
  awareness.setLocalState(null)
  return { document, awareness }
}

/** Syncs the changes of two devices, until the returned function is called. */
export function joinNotes(one: SampleNote, other: SampleNote): () => void {
  const disconnects = [forward(one, other), forward(other, one)]
  return () => {
    for (const disconnect of disconnects) disconnect()
  }
}

function forward(from: SampleNote, to: SampleNote): () => void {
  const missing = Y.encodeStateAsUpdate(from.document, Y.encodeStateVector(to.document))
  Y.applyUpdate(to.document, missing, to)
  const onUpdate = (update: Uint8Array) => Y.applyUpdate(to.document, update, to)
  const onPresence = (
    { added, updated, removed }: Record<'added' | 'updated' | 'removed', number[]>,
    origin: unknown,
  ) => {
    // The updates that a note receives have the note itself as their origin. Don't send them back.
    if (origin === from) return
    const people = [...added, ...updated, ...removed]
    applyAwarenessUpdate(to.awareness, encodeAwarenessUpdate(from.awareness, people), to)
  }
  from.document.on('update', onUpdate)
  from.awareness.on('update', onPresence)
  return () => {
    from.document.off('update', onUpdate)
    from.awareness.off('update', onPresence)
  }
}
