/** On phones a list stays where one left it; browsers need the twin of this file. */
export function useKeptScroll(_list: unknown): void {}
