import { FILE_PROBLEMS, type FileProblem } from '@fendles/core/files/uploadFailures'

/** Problems that a retry can't solve. */
const FINAL: FileProblem[] = ['tooLarge', 'refused', 'fileGone']

export class FileNotSentError extends Error {
  override name = 'FileNotSentError'

  constructor(
    readonly problem: FileProblem,
    cause?: unknown,
  ) {
    super(FILE_PROBLEMS[problem], { cause })
  }

  get isFinal(): boolean {
    return FINAL.includes(this.problem)
  }
}

/** The server doesn't have the file's note or recording. */
export class NoteGoneError extends Error {
  override name = 'NoteGoneError'
}
