/** Written by the server while it files a note. `step` says what it is doing, or how it ended. */
type FilingState = { status: string; step: string | null }

/** If no result arrives in this time, the app stops saying that the note is being filed. */
const FILING_TIME_MS = 3 * 60_000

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
