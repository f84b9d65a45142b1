import { appLog } from './appLog'
import { showMessage } from './appMessage'

export const DELETE_WITH_UNDO_LABEL = 'Undo'

type Deletion<Removed> = {
  /** Gives what `undo` needs to bring it back. */
  remove(): Promise<Removed>
  undo(removed: Removed): Promise<unknown>
  words: { removed: string; removeFailed: string; undone: string; undoFailed: string }
  /** Called once it is gone, to leave its page for instance. */
  onRemoved?(): void
}

/** Deletes something, says so, and brings it back if the person wants. */
export async function deleteWithUndo<Removed>(
  deletion: Deletion<Removed>,
): Promise<'removed' | 'failed'> {
  const { remove, undo, words, onRemoved } = deletion
  let removed: Removed
  try {
    removed = await remove()
  } catch (error) {
    appLog.error('delete_with_undo.remove', { cause: String(error) })
    showMessage({ kind: 'failure', text: words.removeFailed })
    return 'failed'
  }
  onRemoved?.()

  const bringBack = async () => {
    try {
      await undo(removed)
      showMessage({ kind: 'receipt', text: words.undone })
    } catch (error) {
      appLog.error('delete_with_undo.undo', { cause: String(error) })
      showMessage({ kind: 'failure', text: words.undoFailed })
    }
  }
  showMessage({
    kind: 'receipt',
    text: words.removed,
    // The offer goes with the press; what came of it is a message of its own.
    action: { label: DELETE_WITH_UNDO_LABEL, onPress: () => void bringBack() },
  })
  return 'removed'
}
