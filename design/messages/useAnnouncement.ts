/** Browsers and Android announce live regions themselves. iPhones use the .ios version of this file. */
export function useAnnouncement(_wording: string | null): void {}
