import type { NoteId } from '@fendles/core/ids/recordId'
import type { ComposerSize } from './composerNext'

/**
 * What contains the composer: its own screen, or a layer above another screen. The composer controls it only through
 * these functions.
 */
export type ComposerHost = {
  kind: 'route' | 'layer'
  /** The composer has finished and can be removed. */
  gone(): void
  /** Closes the composer's page or sheet. */
  leave(surface: { size: ComposerSize; saving: boolean }): void
  /** Replaces the composer with the saved note's page. */
  handOver(noteId: NoteId): void
  /** Shows the composer again after a failed save. */
  reopen?(): void
  /** Removes the dimmed background, which the full page covers. */
  unmountDim?(): void
  /** Offers to open the note that already contains the saved link. */
  showLinkAlreadySaved?(noteId: string): void
  /** Called when the note has been saved. The composer closed before that. */
  saveLanded?(): void
  /** Confirms that the note was saved, once the composer has closed. */
  receiptAfterClose?(): void
}
