// What is fixed when the app is built. The bundler puts each value in place of its full name, so
// every one has to be written out.

/** Where the server is. In the browser it serves the app too, unless the build names another. */
export const API_URL: string = process.env.EXPO_PUBLIC_API_URL ?? ''

/** The same, also where it is the site of this page: for links that people open elsewhere. */
export const SERVER_ORIGIN: string = API_URL || (globalThis.location?.origin ?? '')

/** Where people open the app in a browser: links to what they share lead there. */
export const PUBLIC_APP_ORIGIN: string | null =
  webAddress(process.env.EXPO_PUBLIC_APP_URL) ?? (SERVER_ORIGIN || null)

/** Whether an address may sign in, once. Only builds for the developer's own machine say so. */
export const DEV_SIGN_IN_ENABLED = process.env.EXPO_PUBLIC_DEV_SIGN_IN === '1'

/** Whether the build also has the developers' pages. */
export const DEV_PAGES = process.env.EXPO_PUBLIC_DEV_PAGES === '1'

/** Where crash reports and usage events go. Without an address none leaves the phone. */
export const CRASH_REPORTS_URL = webAddress(process.env.EXPO_PUBLIC_CRASH_REPORTS_URL)
export const USAGE_EVENTS_URL = webAddress(process.env.EXPO_PUBLIC_USAGE_EVENTS_URL)

export const TERMS_URL = webAddress(process.env.EXPO_PUBLIC_TERMS_URL)
export const PRIVACY_URL = webAddress(process.env.EXPO_PUBLIC_PRIVACY_URL)

/** A shortcut that sends notes in from an iPhone. */
export const IMPORT_SHORTCUT_URL = webAddress(process.env.EXPO_PUBLIC_IMPORT_SHORTCUT_URL)

/** Where people write to when something is wrong. Without an address, the app offers no mail to it. */
export const SUPPORT_EMAIL: string | null = process.env.EXPO_PUBLIC_SUPPORT_EMAIL?.trim() || null

/** Sites with a page for each book and each film. Without one, things have no link to it. */
export const BOOK_PAGES_URL = siteAddress(process.env.EXPO_PUBLIC_BOOK_PAGES_URL)
export const FILM_PAGES_URL = siteAddress(process.env.EXPO_PUBLIC_FILM_PAGES_URL)

/**
 * A bookshop and a store that sells books too, each with sites of its own for some regions:
 * "https://shop.example GB=https://gb.shop.example". Without one, books can't be bought there.
 */
export const BOOKSHOP_SITES = sitesByRegion(process.env.EXPO_PUBLIC_BOOKSHOP_URLS)
export const BOOK_STORE_SITES = sitesByRegion(process.env.EXPO_PUBLIC_BOOK_STORE_URLS)

/**
 * Map pictures for browsers, as addresses with {z}, {x} and {y}. Without any, the map has the outlines
 * of the land. Whoever serves them learns which places somebody looks at.
 */
export const MAP_TILES = {
  standard: webAddress(process.env.EXPO_PUBLIC_MAP_TILES_URL),
  satellite: webAddress(process.env.EXPO_PUBLIC_SATELLITE_TILES_URL),
  hybrid: webAddress(process.env.EXPO_PUBLIC_HYBRID_TILES_URL),
}
/** Whom to thank for these, and for what a place search finds. */
export const MAP_CREDIT = process.env.EXPO_PUBLIC_MAP_CREDIT?.trim() || null

/** A page that shows a place on a map, with {q} for the place: its position, or else its name and address. */
export const MAP_PAGES_URL = siteAddress(process.env.EXPO_PUBLIC_MAP_PAGES_URL)

/** Phones with Android draw no map without a key. */
export const HAS_ANDROID_MAP = Boolean(process.env.EXPO_PUBLIC_ANDROID_MAPS_KEY)

/** Null stands for all regions that have none of their own. */
export type SitesByRegion = ReadonlyMap<string | null, string>

function sitesByRegion(setting = ''): SitesByRegion {
  const sites = setting.split(/\s+/).flatMap((entry): [string | null, string][] => {
    const [, region = null, address] = /^(?:([A-Z]{2})=)?(.+)$/.exec(entry) ?? []
    const site = siteAddress(address)
    return site ? [[region, site]] : []
  })
  return new Map(sites)
}

/** Where a site is. Our server may have it itself, as it does in a build to look around in. */
function siteAddress(text = ''): string | null {
  return webAddress(text.startsWith('/') ? SERVER_ORIGIN + text : text)
}

export function webAddress(text = ''): string | null {
  const address = text.trim()
  return /^https?:\/\/\S+$/i.test(address) ? address : null
}
