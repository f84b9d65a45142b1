/** How long the end of a word may take after the focus has changed. */
const FOCUS_DELAY_MS = 100

/**
 * Returns a function that runs changes at once, or, if an input method is composing a word in `dom`, after that word. If
 * the text around the word changed, browsers would begin a second word and write the first letters twice. Chromium on
 * Android doesn't, and sends no composition events to the page.
 */
export function afterComposing(dom: HTMLElement): (change: () => void) => void {
  let waiting: (() => void)[] | null = null
  let leaving: ReturnType<typeof setTimeout> | undefined
  const finish = () => {
    const changes = waiting ?? []
    waiting = null
    for (const change of changes) change()
  }
  dom.addEventListener('compositionstart', () => {
    clearTimeout(leaving)
    waiting ??= []
  })
  dom.addEventListener('compositionend', finish)
  // If somebody leaves the text in the middle of a word, WebKit writes that word once more, shortly afterwards.
  for (const type of ['focusin', 'focusout']) {
    dom.addEventListener(type, () => {
      clearTimeout(leaving)
      leaving = setTimeout(finish, FOCUS_DELAY_MS)
    })
  }
  // Safari sometimes sends no "compositionend" after a dead key.
  dom.addEventListener('input', (event) => {
    if ((event as InputEvent).inputType === 'insertText') finish()
  })
  return (change) => {
    // Safari sends no "focusout" if the note was removed from the page.
    if (!dom.contains(document.activeElement)) finish()
    if (waiting) waiting.push(change)
    else change()
  }
}
