type Flags = { timedOut?: boolean; abandoned?: boolean }

/** A call to the server that failed. Callers choose their words by its kind, status and flags. */
export class ApiError extends Error {
  override name = 'ApiError'
  /** The server didn't answer in time. */
  readonly timedOut: boolean
  /** The caller stopped the request itself. */
  readonly abandoned: boolean

  constructor(
    message: string,
    /** "network": no answer came; "http": a refusal; "parse": an answer of the wrong shape. */
    readonly kind: 'network' | 'http' | 'parse',
    readonly status: number | null,
    readonly body?: unknown,
    { timedOut = false, abandoned = false }: Flags = {},
  ) {
    super(message)
    this.timedOut = timedOut
    this.abandoned = abandoned
  }
}
