import * as Y from 'yjs'

/** The number of characters that were ever deleted. State vectors don't show whether a device knows all deletions. */
export function countDeleted({ store }: Y.Doc): number {
  const deleted = [...Y.createDeleteSetFromStructStore(store).clients.values()].flat()
  return deleted.reduce((count, { len }) => count + len, 0)
}
