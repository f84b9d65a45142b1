/** Which notes the person means: those that the question is about, or all that say something or are on a fendle. */
export type NotesMeant = 'this' | { saying: string | null; on: string | null }

/** A change that the person asks for, in their own words. */
export type Wish =
  | { kind: 'file'; notes: NotesMeant; fendle: string }
  /** `when` is null to take the day away. */
  | { kind: 'plan'; notes: NotesMeant; when: string | null }
  | { kind: 'archive'; notes: NotesMeant }
  | { kind: 'make_note'; text: string; fendle: string | null }
  | { kind: 'make_fendle'; name: string; inside: string | null }
  /** Marks a saved thing, such as a book as read or a task as done. */
  | { kind: 'mark'; thing: string; state: string | null }
  | { kind: 'merge_fendles'; fendle: string; into: string }
  | { kind: 'delete_fendle'; fendle: string }
