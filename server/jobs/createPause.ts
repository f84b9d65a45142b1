import { yieldToRequests } from './yieldToRequests'

/** How long background work may block the server's event loop before requests get a turn. */
const SLICE_MS = 5

/**
 * Returns a function to call between any two pieces of background work. It lets requests run if the work has taken long
 * enough, and resolves to whether it did.
 */
export function createPause(): () => Promise<boolean> {
  let end = performance.now() + SLICE_MS
  return async () => {
    if (performance.now() < end) return false
    await yieldToRequests()
    end = performance.now() + SLICE_MS
    return true
  }
}
