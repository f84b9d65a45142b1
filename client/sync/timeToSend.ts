/** A used-up data plan still carries 8. Whoever waits no longer sends a long note for ever anew. */
const MIN_BYTES_PER_MS = 5

/** How much longer than usual an answer may take, for what has to be sent first. */
export function timeToSend(body = ''): number {
  return body.length / MIN_BYTES_PER_MS
}
