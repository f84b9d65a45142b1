import { FILE_PROBLEMS, type FileProblem } from '@fendles/core/files/uploadFailures'

/** After these, the same file would fail again in the same way. */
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

/** The server has no such note or recording any more. */
export class OwnerGoneError extends Error {
  override name = 'OwnerGoneError'
}
