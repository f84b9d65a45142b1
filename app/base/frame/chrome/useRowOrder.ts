/** Screen readers on phones use the visual order. Only browsers need this. */
export function useRowOrder(_list: unknown, _rows: unknown): void {}
