/** A change on a note's page isn't allowed. The message is shown to the person. */
export class NotePageRuleError extends Error {
  override name = 'NotePageRuleError'
}

/** Something has changed since, so it can't be undone. */
export class ChangedSinceError extends Error {
  override name = 'ChangedSinceError'

  constructor() {
    super('This has changed since.')
  }
}
