/** Presses a message's Undo button with a key in browsers. Phones have no such key. */
export function useUndoKey(_undo: (() => void) | null): void {}
