import * as Y from 'yjs'

/**
 * "Undo" restores deleted text as a copy. If the copy was split since, for example to correct a word, Yjs only finds its
 * first part, and undoing the step that had inserted the text would leave the rest. So this adds the copies to that step.
 */
export function findRestored(undo: Y.UndoManager): void {
  undo.doc.on('beforeTransaction', (transaction: Y.Transaction) => {
    const step = (undo.redoing ? undo.redoStack : undo.undoStack).at(-1)
    if (transaction.origin !== undo || !step) return
    let inserted = step.insertions
    while (inserted.clients.size > 0) {
      const copies = Y.createDeleteSet()
      Y.iterateDeletedStructs(transaction, inserted, (text) => {
        if (!(text instanceof Y.Item) || !text.redone) return
        const { client, clock } = text.redone
        const ranges = copies.clients.get(client) ?? []
        copies.clients.set(client, [...ranges, { clock, len: text.length }])
      })
      step.insertions = Y.mergeDeleteSets([step.insertions, copies])
      inserted = copies
    }
  })
}
