/** A change on a note's page isn't allowed. The message is shown to the person. */
export class NotePageRuleError extends Error {
  override name = 'NotePageRuleError'
}

/** Something has changed since the person saw it, so what they wanted to change or undo is left alone. */
export class ChangedSinceError extends Error {
  override name = 'ChangedSinceError'

  constructor() {
    super('This has changed since.')
  }
}
