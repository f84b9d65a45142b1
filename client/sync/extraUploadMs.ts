import { utf8Bytes } from '@fendles/core/ids/digests'

/**
 * An upload at this speed must not time out, or a long note could never be sent. Throttled data plans reach 8 bytes per
 * millisecond.
 */
const MIN_BYTES_PER_MS = 5

/** How many milliseconds to add to a request's timeout so that its body can be uploaded. */
export function extraUploadMs(body = ''): number {
  return utf8Bytes(body).length / MIN_BYTES_PER_MS
}
