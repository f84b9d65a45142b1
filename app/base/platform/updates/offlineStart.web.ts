export function enableOfflineStart(): void {
  // Fails in development, because only a build contains the list of files to store.
  navigator.serviceWorker?.register('/offline-worker.js').catch(() => {})
  // Without this, a browser that runs out of space could delete the library, including unsent changes.
  navigator.storage.persist().catch(() => {})
}
