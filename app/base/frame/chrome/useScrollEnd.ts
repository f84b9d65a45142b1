/** Only needed in browsers (`useScrollEnd.web.ts`): phones report the end of scrolling anyway. */
export function useScrollEnd(_onEnd: () => void): void {}
