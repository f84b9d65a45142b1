/**
 * Holds the deletion of a note while its text is being sent. On older servers, text that arrived after the deletion would
 * restore the note. Newer ones already have it by then, because the deletion contains it too (`lastWords`). `onRelease` is
 * called if a deletion had to wait.
 */
export function createDeletionHold(onRelease: () => void) {
  let isSending = false
  let isDeletionWaiting = false
  return {
    async during<Result>(send: () => Promise<Result>): Promise<Result> {
      isSending = true
      try {
        return await send()
      } finally {
        isSending = false
        const mustRelease = isDeletionWaiting
        isDeletionWaiting = false
        if (mustRelease) onRelease()
      }
    },

    /** Call this before sending a deletion. If it returns true, the deletion has to wait. */
    holdsDeletion(): boolean {
      isDeletionWaiting ||= isSending
      return isDeletionWaiting
    },
  }
}
