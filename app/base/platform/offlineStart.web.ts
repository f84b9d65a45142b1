/** Lets the app start offline from now on. */
export function enableOfflineStart(): void {
  // Fails in browsers without service workers, and in development, where there is no list of files.
  navigator.serviceWorker?.register('/offline-worker.js').catch(() => {})
  // Without this, a browser that runs out of space could delete the library, including unsent changes.
  navigator.storage.persist().catch(() => {})
}
