/** From then on the app starts without a network too. */
export function keepAppFiles(): void {
  // Some browsers allow no such worker, and an app under development has no list of its files.
  navigator.serviceWorker?.register('/offline-worker.js').catch(() => {})
  // Short of room, a browser would otherwise clear the library, with what wasn't sent yet.
  navigator.storage.persist().catch(() => {})
}
