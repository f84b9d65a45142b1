export function isTextField(target: EventTarget | null): target is Element {
  return target instanceof Element && target.matches('input, textarea, [contenteditable]')
}
