/** Phones tell of it in the scroll handler itself; browsers need the twin of this file. */
export function useScrollEnd(_onEnd: () => void): void {}
