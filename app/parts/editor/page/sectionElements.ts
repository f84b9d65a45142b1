export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  className: string,
  text = '',
) {
  const made = document.createElement(tag)
  made.className = className
  made.textContent = text
  return made
}

/** Pressing the button doesn't move the caret or close the keyboard. */
export function sectionButton(key: string, className: string, text = ''): HTMLButtonElement {
  const made = element('button', className, text)
  made.type = 'button'
  made.dataset.key = key
  made.addEventListener('pointerdown', (event) => event.preventDefault())
  return made
}
