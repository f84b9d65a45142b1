/** Does nothing on phones, where the scroll handler already reports the end of scrolling. */
export function useScrollEnd(_onEnd: () => void): void {}
