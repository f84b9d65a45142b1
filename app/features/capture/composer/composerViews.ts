import type { NoteEditorHandle } from '@fendles/app/parts/editor/NoteOnPage'
import type { FileSource } from '@fendles/app/parts/files/askForFiles'
import type { RecorderOnScreen } from '@fendles/app/parts/voice/useNoteRecorder'
import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import type { NoteFile } from '@fendles/client/reads/noteFiles'
import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import type { FileInText } from '@fendles/core/editor-messages/phoneMessages'
import type { RefObject } from 'react'
import type { SharedValue } from 'react-native-reanimated'
import type { ComposerState } from './composerNext'
import type { NoteComposer } from './createNoteComposer'

/** What `useNoteComposer` returns for the components that draw the composer. */
export type ComposerView = {
  state: ComposerState
  dispatch: NoteComposer['dispatch']
  sheet: SheetView
  page: PageView
  editor: EditorView
  voice: RecorderOnScreen
  /** Asks for files to insert at the cursor. Without a source, it first asks where to take them from. */
  addFiles(source?: FileSource): void
  /** Closes the composer because something else is about to open. Resolves once all typed text is in the draft. */
  closeAndWait(): Promise<void>
}

export type SheetView = {
  /** An error message. */
  problem: string | null
  canSend: boolean
  onSend(): void
  /** Deletes the draft. Null while it is empty. */
  onDiscard: (() => void) | null
}

type PageView = {
  /** The same error message as on the sheet. */
  problem: string | null
  onSave(): void
  onBack(): void
  onDiscard: (() => void) | null
}

export type EditorView = {
  ref: RefObject<NoteEditorHandle | null>
  /** Null until the draft has been opened. The editor isn't shown before that, so that no typed text is lost. */
  text: NoteDraft | null
  files: readonly FileInText[]
  /** The file that was tapped in the text. */
  openFile: NoteFile | null
  closeFile(): void
  onMessage(message: PageMessage): void
  /** The current height of the text in points. 0 until it has been drawn. */
  textHeight: number
}

/**
 * Values shared between `NewNotePage` and the sheet that contains it. The editor learns the sheet's position from
 * `MovingSurfaceContext`.
 */
export type PagePresentation = {
  /** The top edge of the text on the full page, in window coordinates. Set by the page. */
  textTop: SharedValue<number>
  /** The opacity of the bar, which only the full page has. */
  barOpacity: SharedValue<number>
}
