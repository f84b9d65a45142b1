/** Sent to the editor page when the browser's search opens while the focus is outside the page. */
export const SEARCH_OPENED = 'search-opened'

/** Calls `onOpen` when the person has opened the browser's search with Ctrl+F or Cmd+F. */
export function watchBrowserSearch(onOpen: () => void): () => void {
  const onKey = ({ key, code, ctrlKey, metaKey }: KeyboardEvent) => {
    // Compares the key's position too, because not every keyboard has Latin letters.
    if (!(ctrlKey || metaKey) || (key !== 'f' && code !== 'KeyF')) return
    // Wait until the search has the focus, because `onOpen` can block the page. If it did so
    // earlier, the first letters of the search could end up in the note.
    window.addEventListener('blur', onOpen, { once: true })
  }
  window.addEventListener('keydown', onKey)
  return () => {
    window.removeEventListener('keydown', onKey)
    window.removeEventListener('blur', onOpen)
  }
}
