/** On phones, the scroll handler reports this. Only browsers need this. */
export function useScrollEnd(_onEnd: () => void): void {}
