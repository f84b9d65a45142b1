export function useLiveRegion(text: string | null): { 'aria-live'?: 'polite' } {
  return text === null ? {} : { 'aria-live': 'polite' }
}
