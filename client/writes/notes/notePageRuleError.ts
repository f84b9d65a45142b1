/** A write from a note's page refuses. Its message is for the person. */
export class NotePageRuleError extends Error {
  override name = 'NotePageRuleError'
}

/** An undo finds something newer than what it would take back. */
export class ChangedSinceError extends Error {
  override name = 'ChangedSinceError'

  constructor() {
    super('This has changed since.')
  }
}
