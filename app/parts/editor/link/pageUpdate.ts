import * as Y from 'yjs'

const ROOTS = ['title', 'body', 'meta']

/** Whether an update is valid and only changes parts that a note's document has. */
export function isNoteUpdate(update: Uint8Array): boolean {
  try {
    return Y.decodeUpdate(update).structs.every((struct) => {
      // Yjs omits the root's name for an item with neighbours, because they are in the same root.
      const root = struct instanceof Y.Item ? (struct.parent as unknown) : null
      return typeof root !== 'string' || ROOTS.includes(root)
    })
  } catch {
    return false
  }
}
