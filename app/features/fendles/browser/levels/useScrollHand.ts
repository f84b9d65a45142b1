/** Phones tell by themselves when a finger begins to scroll (`onScrollBeginDrag`). */
export function useScrollHand(_onHand: () => void): void {}
