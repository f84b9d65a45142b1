/** The server's progress in filing a note. */
type FilingState = { status: string; step: string | null }

/** How long the app says that the server is filing a note, if no result arrives. */
const FILING_TIME_MS = 3 * 60_000

/** When the app stops waiting for a filing that began at this time. */
export function filingEnd(begunAt: string | number): number {
  return new Date(begunAt).getTime() + FILING_TIME_MS
}

export function isBeingFiled(
  { status, step, begunAt }: FilingState & { begunAt: string | number },
  now: number,
): boolean {
  return isInFlight(status) && !isOver(step) && now <= filingEnd(begunAt)
}

export function hasFilingFailed({ status, step }: FilingState): boolean {
  // If filing fails while the status is still "pending", only the step shows it.
  if (isInFlight(status)) return status === 'pending' && step === 'failed'
  return status === 'failed' || step === 'failed'
}

/** Whether the server has filed the note. False if that failed. */
export function hasFilingSucceeded(filing: FilingState): boolean {
  return !isInFlight(filing.status) && !hasFilingFailed(filing)
}

function isInFlight(status: string): boolean {
  return status === 'pending' || status === 'processing'
}

function isOver(step: string | null): boolean {
  return step === 'done' || step === 'failed'
}

const STEP_WORDING = new Map([
  ['transcribing', 'Transcribing'],
  ['enriching', 'Reading the link'],
  ['understanding', 'Looking this up'],
])

export function filingStepWording(step: string | null): string {
  return STEP_WORDING.get(step ?? '') ?? 'Sorting'
}
