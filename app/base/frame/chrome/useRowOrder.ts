/** Nothing to do on phones, where screen readers follow the visual order. Browsers follow the order of the elements. */
export function useRowOrder(_list: unknown, _rows: unknown): void {}
