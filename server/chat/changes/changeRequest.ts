/**
 * "this" means the notes that the question refers to. Otherwise, all notes that contain the words in `saying` and are
 * on the fendle in `on`. Null allows any words or any fendle.
 */
export type NotesMeant = 'this' | { saying: string | null; on: string | null }

/** A change that the person asks for. Fendles, things and dates are still text, such as "tomorrow 3pm". */
export type ChangeRequest =
  | { kind: 'file'; notes: NotesMeant; fendle: string }
  /** `when` is null to remove the date. */
  | { kind: 'plan'; notes: NotesMeant; when: string | null }
  | { kind: 'archive'; notes: NotesMeant }
  /** `text` is null for a note of the last answer. */
  | { kind: 'make_note'; text: string | null; fendle: string | null }
  | { kind: 'make_fendle'; name: string; inside: string | null }
  /** Marks a saved thing, for instance a book as read or a task as done. */
  | { kind: 'mark'; thing: string; state: string | null }
  | { kind: 'merge_fendles'; fendle: string; into: string }
  | { kind: 'delete_fendle'; fendle: string }
