type Flags = { timedOut?: boolean; abandoned?: boolean }

export class ApiError extends Error {
  override name = 'ApiError'
  readonly timedOut: boolean
  /** The caller cancelled the request. */
  readonly abandoned: boolean

  constructor(
    message: string,
    /** "network": no response. "http": an error status. "parse": a response in an unexpected format. */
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
