/**
 * The slowest upload to wait for. Even a throttled data plan reaches 8 bytes per millisecond. With a higher value, a
 * long note would time out and be sent again forever.
 */
const MIN_BYTES_PER_MS = 5

/** How many milliseconds to add to a request's timeout so that its body can be uploaded. */
export function extraUploadMs(body = ''): number {
  return body.length / MIN_BYTES_PER_MS
}
