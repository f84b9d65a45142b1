/** Headers for streamed responses. Without them, some proxies hold a response back until it is complete. */
export const UNBUFFERED = {
  'cache-control': 'no-cache, no-transform',
  'x-accel-buffering': 'no',
}
