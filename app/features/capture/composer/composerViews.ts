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

/** What `useNoteComposer` gives to the surfaces that draw it. */
export type ComposerView = ComposerHandle & {
  state: ComposerState
  dispatch: NoteComposer['dispatch']
  sheet: SheetView
  page: PageView
  editor: EditorView
  voice: RecorderOnScreen
  /** Asks for files to put where the caret is; without a source, first where from. */
  addFiles(source?: FileSource): void
}

/** What a host asks of its composer from outside. */
type ComposerHandle = {
  /** Makes way for something else. Resolves once the draft has all that was written. */
  closeAndWait(): Promise<void>
}

export type SheetView = {
  /** What went wrong. */
  line: string | null
  canSend: boolean
  onSend(): void
  /** Throws the draft away. Null while there is nothing to throw away. */
  onDiscard: (() => void) | null
}

type PageView = {
  /** As the sheet's line. */
  notice: string | null
  onSave(): void
  onBack(): void
  onDiscard: (() => void) | null
}

export type EditorView = {
  ref: RefObject<NoteEditorHandle | null>
  /** Null until the phone has opened the draft: from the first letter on, all is kept. */
  text: NoteDraft | null
  files: readonly FileInText[]
  /** One that was pressed among the words. */
  openFile: NoteFile | null
  closeFile(): void
  onMessage(message: PageMessage): void
  /** How tall the words are now, in points; 0 until they are drawn. */
  textHeight: number
}

/**
 * Between `NotePage` and the sheet that shows it. How far the sheet moves the page, the editor
 * learns by its `MovingSurfaceContext`.
 */
export type PagePresentation = {
  /** Where the words begin on the full page, in points of the window. The page tells it. */
  textTop: SharedValue<number>
  /** Of what only the full page has: its bar. */
  barOpacity: SharedValue<number>
}
