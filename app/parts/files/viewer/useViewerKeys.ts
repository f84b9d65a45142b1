export type ViewerKeys = Partial<Record<'Escape' | 'ArrowLeft' | 'ArrowRight', () => void>>

/** Only needed in browsers, for closing and changing pages with the keyboard. */
export function useViewerKeys(_keys: ViewerKeys): void {}
