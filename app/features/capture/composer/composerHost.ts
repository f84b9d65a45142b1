import type { NoteId } from '@fendles/core/ids/recordId'
import type { ComposerSize } from './composerNext'

/** What contains the composer: its own screen ("route"), or a layer above another screen. */
export type ComposerHost = {
  kind: 'route' | 'layer'
  /** The composer has finished and can be removed. */
  gone(): void
  leave(surface: { size: ComposerSize; saving: boolean }): void
  /** Replaces the composer with the saved note's page. */
  handOver(noteId: NoteId): void
  /** Shows the composer again after a failed save. */
  reopen?(): void
  /** Removes the dimmed background, which the full page covers. */
  unmountDim?(): void
  showLinkAlreadySaved?(noteId: string): void
  /** Called after `leave`, once the note has been saved. */
  saveLanded?(): void
  /** Tells the person that the note was saved. */
  receiptAfterClose?(): void
}
