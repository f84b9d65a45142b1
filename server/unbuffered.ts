/** For answers that go on for long: else some proxies hand them on only once they are whole. */
export const UNBUFFERED = {
  'cache-control': 'no-cache, no-transform',
  'x-accel-buffering': 'no',
}
