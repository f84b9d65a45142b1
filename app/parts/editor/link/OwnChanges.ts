import * as Y from 'yjs'
import { PAGE, WRITER } from './origins'

type Step = Y.UndoManager['undoStack'][number]

/** What the person has changed in a note's title or body since they opened it. */
export class OwnChanges {
  readonly #history: Y.UndoManager
  readonly #document: Y.Doc

  constructor(document: Y.Doc, text: Y.Text) {
    this.#document = document
    const trackedOrigins = new Set([PAGE, WRITER])
    this.#history = new Y.UndoManager(text, { trackedOrigins, captureTimeout: 0 })
  }

  /** Undoes the person's changes, except those whose text somebody else has deleted since. */
  takeBack(): void {
    const history = this.#history
    const ownDeletions = Y.mergeDeleteSets(history.undoStack.map((step) => step.deletions))
    history.undoStack = history.undoStack.filter((step) => this.#isIntact(step, ownDeletions))
    while (history.undoStack.length > 0) history.undo()
    history.clear()
  }

  forget(): void {
    this.#history.clear()
  }

  destroy(): void {
    this.#history.destroy()
  }

  /** False if somebody else has deleted text that was typed in this step. */
  #isIntact(step: Step, ownDeletions: Step['deletions']): boolean {
    const { store } = this.#document
    for (const [client, ranges] of step.insertions.clients) {
      const structs = store.clients.get(client) ?? []
      for (const { clock, len } of ranges) {
        const end = clock + len
        for (let index = Y.findIndexSS(structs, clock); index < structs.length; index++) {
          const struct = structs[index]
          if (!struct || struct.id.clock >= end) break
          if (!struct.deleted) continue
          const last = Math.min(end, struct.id.clock + struct.length)
          for (let position = Math.max(clock, struct.id.clock); position < last; position++) {
            if (!Y.isDeleted(ownDeletions, Y.createID(client, position))) return false
          }
        }
      }
    }
    return true
  }
}
