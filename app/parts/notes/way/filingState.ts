/** How far the server is with filing a note. */
type FilingState = { status: string; step: string | null }

/** After this time nobody says any more that the server is at it. */
const FILING_TIME_MS = 3 * 60_000

/** A filing that began then has had its time. */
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
  // A note that couldn't be read keeps waiting for its filing.
  if (isInFlight(status)) return status === 'pending' && step === 'failed'
  return status === 'failed' || step === 'failed'
}

/** The note is where it belongs, for all that the server knows. */
export function hasFilingEnded(filing: FilingState): boolean {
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
