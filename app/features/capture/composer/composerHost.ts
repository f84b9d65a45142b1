import type { NoteId } from '@fendles/core/ids/recordId'
import type { ComposerSize } from './composerNext'

/** Where a composer lives: a page of its own, or a layer over the screen. It calls only these. */
export type ComposerHost = {
  kind: 'route' | 'layer'
  /** The composer has finished and can be removed. */
  gone(): void
  /** Takes the surface away. */
  leave(surface: { size: ComposerSize; saving: boolean }): void
  /** Goes on to the saved note's page, in the composer's place. */
  handOver(noteId: NoteId): void
  /** Brings the surface back after a save that failed. */
  reopen?(): void
  unmountDim?(): void
  /** Leads to the note that has the saved link already. */
  tellKnownLink?(noteId: string): void
  saveLanded?(): void
  /** Shows what was saved, once the surface has closed. */
  receiptAfterClose?(): void
}
