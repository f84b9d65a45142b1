/** Only needed in browsers. On phones, `onScrollBeginDrag` reports that the person scrolls. */
export function useUserScroll(_onTouched: () => void): void {}
