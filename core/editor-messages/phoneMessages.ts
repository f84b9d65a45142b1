import type { NoteId } from '../ids/recordId'
import type { ShownSection } from './pageSections'
import type { ReadingPlace } from './readingPlace'

/** The version of these messages. App and page must use the same one. */
export const EDITOR_PAGE_VERSION = 1

/** The JSON in which messages are sent in both directions. */
export type Envelope<Message> = {
  /** Identifies one opening of a note. Empty in "ready" and "theme", which concern the whole page. */
  sessionId: string
  message: Message
}

/** All messages from the app to the editor page. Binary data is sent as base64. */
export type PhoneMessage =
  /** `state` is the note's whole Yjs document. */
  | ({ type: 'open'; noteId: NoteId; state: string; readOnly: boolean } & OpenOptions)
  /** A change by somebody else, or by the person on another device. */
  | { type: 'update'; update: string }
  /** A change that the app made for the person, who can undo it in the editor. */
  | { type: 'local-update'; update: string }
  /** Where other people's carets are, and what they are called. */
  | { type: 'awareness'; update: string }
  | { type: 'read-only'; readOnly: boolean }
  /** Another screen covers the note. It stays on the page, but isn't shown. */
  | { type: 'leave' }
  /** The note's screen is gone. Only the steps for undo stay on the page. */
  | { type: 'close' }
  /** Asks for everything typed so far, before another note is shown or the app closes. */
  | { type: 'read'; requestId: string }
  | { type: 'scroll'; place: ReadingPlace }
  /** `atEnd` places the caret at the end. Otherwise, the caret only moves if it is out of sight. */
  | { type: 'focus'; atEnd: boolean }
  /**
   * Adds text that was typed in another field before the page got the focus. First deletes the last
   * `removed` letters that came from that field, because they have been deleted there.
   */
  | { type: 'typed-before'; removed: number; text: string }
  /** Formats text that was pasted into that field, which only takes plain text. */
  | ({ type: 'pasted-before' } & PastedText)
  /** A letter that was typed just after the page got the focus. */
  | { type: 'letter'; letter: string }
  | { type: 'blur' }
  /** Shows or hides the on-screen keyboard without changing the caret or selection. */
  | { type: 'keyboard'; isWanted: boolean }
  /** Selects text, unless the person has moved the caret away from `place`. */
  | { type: 'select'; start: number; end: number; place?: Record<string, unknown> | null }
  /**
   * Scrolls text into view without opening the on-screen keyboard. `takesFocus` also moves the caret and the focus there
   * on devices that may have a keyboard.
   */
  | { type: 'show'; start: number; end: number; takesFocus?: boolean }
  | { type: 'command'; id: FormatCommand }
  /** `words` is inserted as the link's text, unless existing text becomes the link. */
  | { type: 'link'; href: string; words?: string }
  | { type: 'decorations'; specs: WordDecoration[] }
  /** Lines that others changed since the person last saw the note. */
  | { type: 'changed-lines'; lines: ChangedLineMark[] }
  /** Replaces the line below the title, for example after the note was archived. */
  | { type: 'date-line'; dateLine: string }
  | { type: 'sections'; sections: ShownSection[] }
  | { type: 'files'; files: FileInText[] }
  /** The answer to "picture-ask": a "data:" URL, or null if there is no image. */
  | { type: 'picture'; id: string; data: string | null }
  | Presentation
  | EditorTheme

/** Copied text, with and without its formatting. */
export type PastedText = { html: string; text: string }

export type OpenOptions = {
  /** The text size relative to the default of 17. */
  textScale: number
  placeholder?: string
  /** Shown above the text. */
  head?: { titlePlaceholder: string; dateLine: string }
  /** The person's name and colour as others see them while writing. */
  person?: { name: string; color: string }
}

export type FileInText = {
  id: string
  isPicture: boolean
  /** Such as "PDF". */
  type: string
  /** In pixels, if known, so that space is reserved before the image is loaded. */
  width: number | null
  height: number | null
  state: 'sent' | 'waiting' | 'failed'
  /** If the file can't be shown now, it can be later: it is still being added, or the server can't be reached. */
  isComing: boolean
  /** The upload progress, from 0 to 1. */
  part: number
}

/** A date or thing that is highlighted in the note's text. */
export type WordDecoration = {
  look: 'date' | 'thing'
  id: string
  from: number
  to: number
  /** The text from `from` to `to`. If the note has changed there since, the page ignores the message. */
  value: string
}

/** A line of the text, counted from 0, and the colour of the person who changed it. */
export type ChangedLineMark = { line: number; color: string }

/** How much of the page is covered by other parts of the screen, in points. */
export type Presentation = {
  type: 'presentation'
  paddingBottom: number
  viewportTop: number
  viewportBottom: number
  /** On a small sheet, the title field is hidden while it is empty. */
  hidesEmptyTitle: boolean
}

export type EditorTheme = {
  type: 'theme'
  mode: 'light' | 'dark'
  colors: Record<EditorColor, string>
  /** If missing, the page keeps its fonts. */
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
