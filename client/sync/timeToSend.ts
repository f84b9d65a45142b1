/**
 * Even a throttled data plan reaches 8. With a shorter timeout, a long note would be cancelled and
 * sent again forever.
 */
const MIN_BYTES_PER_MS = 5

/** How many milliseconds to add to a request's timeout so that its body can be uploaded. */
export function timeToSend(body = ''): number {
  return body.length / MIN_BYTES_PER_MS
}
