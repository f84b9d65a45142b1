/** Does nothing on phones, where `onScrollBeginDrag` reports that the person scrolls. */
export function useUserScroll(_onTouched: () => void): void {}
