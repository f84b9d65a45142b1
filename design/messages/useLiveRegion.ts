import { useAnnouncement } from './useAnnouncement'

/**
 * Announces a text that is on the screen when it appears and whenever it changes. Null says nothing. The view that
 * contains the text must get the returned props: browsers announce it because of them.
 */
export function useLiveRegion(text: string | null): { 'aria-live'?: 'polite' } {
  // Not with `aria-live`, which iPhones ignore everywhere, and React Native on the texts of Android phones.
  useAnnouncement(text)
  return {}
}
