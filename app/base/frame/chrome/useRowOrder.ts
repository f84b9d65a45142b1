/** Phones go through the rows as they are seen; browsers need the twin of this file. */
export function useRowOrder(_list: unknown, _rows: unknown): void {}
