export type StorageProblem = { kind: string; detail: string }

/** The browser can't open the library, for example because another window has it open. */
export class StorageUnavailableError extends Error {
  override name = 'StorageUnavailableError'

  constructor(readonly problem: StorageProblem) {
    super(`Storage unavailable (${problem.kind}): ${problem.detail}`)
  }
}

export class DatabaseInUseError extends Error {
  override name = 'DatabaseInUseError'

  constructor(fileName: string) {
    super(`The database ${fileName} is open in a Fendles window, so it was not removed.`)
  }
}
