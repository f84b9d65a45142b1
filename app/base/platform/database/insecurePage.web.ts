/** Set if the page was opened without HTTPS. Browsers then give it no file system, so it can't open a library. */
export const INSECURE_PAGE = isSecureContext
  ? null
  : 'Your browser only lets secure pages keep a library. Open Fendles at an address that begins with https.'
