/** Browsers and Android read live regions out by themselves; iPhones need the twin of this file. */
export function useAnnouncement(_wording: string | null): void {}
