/** Phones have no arrow keys. */
export function swipeWithKeys(_swipe: (to: 'left' | 'right') => void) {
  return {}
}
