export type ViewerKeys = Partial<Record<'Escape' | 'ArrowLeft' | 'ArrowRight', () => void>>

/** Phones leave and turn the pages with a finger. */
export function useViewerKeys(_keys: ViewerKeys): void {}
