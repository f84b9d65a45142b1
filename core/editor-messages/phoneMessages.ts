import type { NoteId } from '../ids/recordId'
import type { ShownSection } from './pageSections'

/** The one version of these messages that the app and its page speak. */
export const EDITOR_PAGE_VERSION = 1

/** What travels between the app and its editor page, both ways, as JSON. */
export type Envelope<Message> = {
  /** One opening of a note, which may leave the page and come back. Empty only around the page's own "ready". */
  sessionId: string
  message: Message
}

/** Everything that the app tells the editor page. Binary values travel as base64. */
export type PhoneMessage =
  | ({ type: 'open'; noteId: NoteId; state: string; readOnly: boolean } & OpenOptions)
  /** Somebody else's change. */
  | { type: 'update'; update: string }
  /** A change that the app wrote for the person, who can undo it here. */
  | { type: 'local-update'; update: string }
  | { type: 'awareness'; update: string }
  | { type: 'read-only'; readOnly: boolean }
  /** The note may come back, with all that can be undone in it. */
  | { type: 'leave' }
  | { type: 'close' }
  | { type: 'read'; requestId: string }
  | { type: 'scroll'; offset: number }
  /** At the end one writes on; else the caret is where it was. */
  | { type: 'focus'; atEnd: boolean }
  /**
   * Letters that were typed while the page took the focus to write on: they come before all that was typed
   * in it since. `removed` earlier ones were deleted again.
   */
  | { type: 'typed-before'; removed: number; text: string }
  | { type: 'blur' }
  /** Without its keyboard, a note keeps its caret and selection. */
  | { type: 'keyboard'; isWanted: boolean }
  /** With a `place`, only if the caret is still there: it mustn't jump away from somebody who types on. */
  | { type: 'select'; start: number; end: number; place?: Record<string, unknown> | null }
  /** Brings words into sight, without the caret and the keyboard. */
  | { type: 'show'; start: number; end: number }
  | { type: 'command'; id: FormatCommand }
  /** `words` stand for a link where no words are chosen. */
  | { type: 'link'; href: string; words?: string }
  | { type: 'decorations'; specs: WordDecoration[] }
  /** What others changed since the person last saw the note. */
  | { type: 'changed-lines'; lines: ChangedLineMark[] }
  | { type: 'sections'; sections: ShownSection[] }
  /** The note's files, which its words may show. */
  | { type: 'files'; files: FileInText[] }
  /** What the page asked for, as a "data:" address; null when there is nothing to draw. */
  | { type: 'picture'; id: string; data: string | null }
  | Presentation
  | EditorTheme

export type OpenOptions = {
  /** The reading font size, as a part of 17. */
  textScale: number
  placeholder?: string
  /** What stands over the words, where the note has a title of its own. */
  head?: { titlePlaceholder: string; dateLine: string }
  /** Whom others see writing. */
  person?: { name: string; color: string }
}

export type FileInText = {
  id: string
  isPicture: boolean
  /** "PDF". */
  type: string
  /** In pixels, where known: a picture has its room before it is there. */
  width: number | null
  height: number | null
  state: 'sent' | 'waiting' | 'failed'
  /** How much of it has left, from 0 to 1. */
  part: number
}

/** A date or a thing of the library, marked in the note's words. */
export type WordDecoration = {
  look: 'date' | 'thing'
  id: string
  from: number
  to: number
  value: string
}

/** A line of the words, from 0, and the colour of whoever changed it. */
export type ChangedLineMark = { line: number; color: string }

/** How much of the page the screen's own parts cover, in points. */
export type Presentation = {
  type: 'presentation'
  /** Room under the last words. */
  paddingBottom: number
  viewportTop: number
  viewportBottom: number
  /** On a small sheet, a title shows only once there is one. */
  hidesEmptyTitle: boolean
}

export type EditorTheme = {
  type: 'theme'
  mode: 'light' | 'dark'
  colors: Record<EditorColor, string>
  /** Sent once: the page keeps them. */
  fonts?: EditorFont[]
}

type EditorColor =
  | 'ink'
  | 'secondary'
  | 'tertiary'
  | 'accent'
  | 'accentSoft'
  | 'onAccent'
  | 'ground'
  | 'well'
  | 'hairline'
  | 'danger'

export type EditorFont = {
  family: 'text' | 'title'
  weight: number
  italic: boolean
  data: string
}

/** What changes the look of a note's words, lines and lists, and takes such changes back. */
export const FORMAT_COMMANDS = [
  'style.title',
  'style.heading',
  'style.subheading',
  'style.body',
  'style.monospace',
  'mark.bold',
  'mark.italic',
  'mark.underline',
  'mark.strike',
  'mark.code',
  'highlight.yellow',
  'highlight.green',
  'highlight.pink',
  'highlight.blue',
  'list.bulleted',
  'list.numbered',
  'list.checklist',
  'list.indent',
  'list.outdent',
  'block.quote',
  'history.undo',
  'history.redo',
] as const

export type FormatCommand = (typeof FORMAT_COMMANDS)[number]
