// Settings fixed at build time. The bundler replaces each full expression `process.env.NAME` with its value, so
// these expressions can't be shortened or computed.

/** If empty, browsers use the server that delivered the app. */
export const API_URL: string = process.env.EXPO_PUBLIC_API_URL ?? ''

/** The full address of the server, for links that are opened elsewhere. */
export const SERVER_ORIGIN: string = API_URL || (globalThis.location?.origin ?? '')

/** For links to shared notes and fendles. */
export const PUBLIC_APP_ORIGIN: string | null =
  webAddress(process.env.EXPO_PUBLIC_APP_URL) ?? (SERVER_ORIGIN || null)

/**
 * Whether one-time sign-in links are accepted, and Google and Apple offered, which lead to a simulated page. Only set
 * for the sample library.
 */
export const DEV_SIGN_IN_ENABLED = process.env.EXPO_PUBLIC_DEV_SIGN_IN === '1'

export const DEV_PAGES = process.env.EXPO_PUBLIC_DEV_PAGES === '1'

/** Without an address, nothing is sent. */
export const CRASH_REPORTS_URL = webAddress(process.env.EXPO_PUBLIC_CRASH_REPORTS_URL)
export const USAGE_EVENTS_URL = webAddress(process.env.EXPO_PUBLIC_USAGE_EVENTS_URL)

export const TERMS_URL = webAddress(process.env.EXPO_PUBLIC_TERMS_URL)
export const PRIVACY_URL = webAddress(process.env.EXPO_PUBLIC_PRIVACY_URL)

/** An iPhone shortcut for importing notes. */
export const IMPORT_SHORTCUT_URL = webAddress(process.env.EXPO_PUBLIC_IMPORT_SHORTCUT_URL)

/** Without this address, the app has no feedback button. */
export const SUPPORT_EMAIL: string | null = process.env.EXPO_PUBLIC_SUPPORT_EMAIL?.trim() || null

/** The sites that books and films link to. Without these settings, they have no link. */
export const BOOK_PAGES_URL = siteAddress(process.env.EXPO_PUBLIC_BOOK_PAGES_URL)
export const FILM_PAGES_URL = siteAddress(process.env.EXPO_PUBLIC_FILM_PAGES_URL)

/**
 * Bookshops, optionally with different sites by region: "https://shop.example GB=https://gb.shop.example".
 * `BOOK_STORE_SITES` is for regions that the shop in `BOOKSHOP_SITES` doesn't serve (`bookLinks.ts`). Without these
 * settings, there are no links to buy books.
 */
export const BOOKSHOP_SITES = sitesByRegion(process.env.EXPO_PUBLIC_BOOKSHOP_URLS)
export const BOOK_STORE_SITES = sitesByRegion(process.env.EXPO_PUBLIC_BOOK_STORE_URLS)

/**
 * Map tiles for browsers, as addresses with {z}, {x} and {y}. Without them, the map only shows the outlines of the
 * land. The tile server can see which areas people look at.
 */
export const MAP_TILES = {
  standard: webAddress(process.env.EXPO_PUBLIC_MAP_TILES_URL),
  satellite: webAddress(process.env.EXPO_PUBLIC_SATELLITE_TILES_URL),
  hybrid: webAddress(process.env.EXPO_PUBLIC_HYBRID_TILES_URL),
}
export const MAP_CREDIT = process.env.EXPO_PUBLIC_MAP_CREDIT?.trim() || null

/**
 * The address of an external map. {q} is replaced with the coordinates of a place or, if they are
 * unknown, with its name and address.
 */
export const MAP_PAGES_URL = siteAddress(process.env.EXPO_PUBLIC_MAP_PAGES_URL)

/** Android can't show a map without a key. */
export const HAS_ANDROID_MAP = Boolean(process.env.EXPO_PUBLIC_ANDROID_MAPS_KEY)

/** Sites by region, such as "GB". The site for all other regions has the key null. */
export type SitesByRegion = ReadonlyMap<string | null, string>

function sitesByRegion(setting = ''): SitesByRegion {
  const sites = setting.split(/\s+/).flatMap((entry): [string | null, string][] => {
    const [, region = null, address] = /^(?:([A-Z]{2})=)?(.+)$/.exec(entry) ?? []
    const site = siteAddress(address)
    return site ? [[region, site]] : []
  })
  return new Map(sites)
}

/** Accepts a path too, because our own server can provide the site, as in the sample setup. */
function siteAddress(text = ''): string | null {
  return webAddress(text.startsWith('/') ? SERVER_ORIGIN + text : text)
}

function webAddress(text = ''): string | null {
  const address = text.trim()
  return /^https?:\/\/\S+$/i.test(address) ? address : null
}
