import type { NoteEditorHandle } from '@fendles/app/parts/editor/NoteOnPage'
import type { FileSource } from '@fendles/app/parts/files/askForFiles'
import type { RecorderOnScreen } from '@fendles/app/parts/voice/useNoteRecorder'
import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import type { NoteFile } from '@fendles/client/reads/files/noteFiles'
import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import type { FileInText } from '@fendles/core/editor-messages/phoneMessages'
import type { RefObject } from 'react'
import type { SharedValue } from 'react-native-reanimated'
import type { ComposerState } from './composerNext'
import type { NoteComposer } from './createNoteComposer'

export type ComposerView = {
  state: ComposerState
  dispatch: NoteComposer['dispatch']
  sheet: SheetView
  page: PageView
  editor: EditorView
  voice: RecorderOnScreen
  /** Without a source, first asks where to take the files from. */
  addFiles(source?: FileSource): void
  /** Closes the composer because something else is about to open. Resolves once all typed text is in the draft. */
  closeAndWait(): Promise<void>
}

export type SheetView = {
  problem: string | null
  canSend: boolean
  onSend(): void
  /** Null while the draft is empty. */
  onDiscard: (() => void) | null
}

type PageView = {
  problem: string | null
  onSave(): void
  onBack(): void
  onDiscard: (() => void) | null
}

export type EditorView = {
  ref: RefObject<NoteEditorHandle | null>
  /** Null while no draft is open. The editor isn't shown then, so that no typed text is lost. */
  text: NoteDraft | null
  files: readonly FileInText[]
  openFile: NoteFile | null
  closeFile(): void
  onMessage(message: PageMessage): void
  /** In points. 0 until the text has been drawn. */
  textHeight: number
}

/** Values shared between `NewNotePage` and the sheet that contains it. */
export type PagePresentation = {
  /** The distance from the top of the page to its text. Set by the page. */
  textTop: SharedValue<number>
  /** For `NoteNavBar`, which only the full page shows. */
  barOpacity: SharedValue<number>
}
