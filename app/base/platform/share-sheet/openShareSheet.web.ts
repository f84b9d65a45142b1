/** Also resolves if the person cancels. */
export async function openShareSheet(shared: ShareData): Promise<void> {
  try {
    await navigator.share(shared)
  } catch (error) {
    const isCancelled = error instanceof DOMException && error.name === 'AbortError'
    if (!isCancelled) throw error
  }
}
