/** Does nothing on phones, where `onScrollBeginDrag` reports that the person scrolls. */
export function useScrollHand(_onTouched: () => void): void {}
