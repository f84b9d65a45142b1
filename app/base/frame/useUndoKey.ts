/** In browsers, Ctrl+Z presses a message's Undo button. On phones, this hook does nothing. */
export function useUndoKey(_undo: (() => void) | null): void {}
