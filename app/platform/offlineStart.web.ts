/** From then on the app starts without a network too. */
export function keepAppFiles(): void {
  // Some browsers allow no such worker, and an app under development has no list of its files.
  navigator.serviceWorker?.register('/offline-worker.js').catch(() => {})
}
