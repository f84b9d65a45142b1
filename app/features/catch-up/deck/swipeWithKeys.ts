/** Nothing to do on phones. Browsers use `swipeWithKeys.web.ts`. */
export function swipeWithKeys(_swipe: (to: 'left' | 'right') => void) {
  return {}
}
