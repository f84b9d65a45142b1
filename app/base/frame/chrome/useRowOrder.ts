/** Does nothing on phones, where screen readers already read the rows in their visual order. */
export function useRowOrder(_list: unknown, _rows: unknown): void {}
