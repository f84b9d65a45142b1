/** In browsers, whether a key or mouse event belongs to a text field, which handles it itself. */
export function isTextField(target: EventTarget | null): boolean {
  return target instanceof Element && target.matches('input, textarea, [contenteditable]')
}
