export const canShare = 'share' in navigator

export async function shareLink(url: string): Promise<void> {
  try {
    await navigator.share({ url })
  } catch (error) {
    const isGivenUp = error instanceof DOMException && error.name === 'AbortError'
    if (!isGivenUp) throw error
  }
}
