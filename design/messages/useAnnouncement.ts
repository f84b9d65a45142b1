/**
 * On iPhones, makes the screen reader say the wording (`useAnnouncement.ios.ts`). Does nothing in
 * browsers and on Android, where screen readers announce live regions (`aria-live`) themselves.
 */
export function useAnnouncement(_wording: string | null): void {}
