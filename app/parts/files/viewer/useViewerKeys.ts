export type ViewerKeys = Partial<Record<'Escape' | 'ArrowLeft' | 'ArrowRight', () => void>>

/** Does nothing on phones. Browsers use `useViewerKeys.web.ts`. */
export function useViewerKeys(_keys: ViewerKeys): void {}
