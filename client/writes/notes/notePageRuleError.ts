export class NotePageRuleError extends Error {
  override name = 'NotePageRuleError'
}

/** Thrown when the person wants to change or undo something that has changed since they saw it. */
export class ChangedSinceError extends Error {
  override name = 'ChangedSinceError'

  constructor() {
    super('This has changed since.')
  }
}
