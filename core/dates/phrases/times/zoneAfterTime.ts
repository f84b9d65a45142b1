import { isValidZoneName } from '../../zones'

// Time zones rather than fixed offsets, because people write "EST" in summer as well.
const ZONES: Record<string, string> = {
  UTC: 'UTC',
  GMT: 'UTC',
  BST: 'Europe/London',
  CET: 'Europe/Berlin',
  CEST: 'Europe/Berlin',
  ET: 'America/New_York',
  EST: 'America/New_York',
  EDT: 'America/New_York',
  CST: 'America/Chicago',
  CDT: 'America/Chicago',
  MST: 'America/Denver',
  MDT: 'America/Denver',
  PST: 'America/Los_Angeles',
  PDT: 'America/Los_Angeles',
  IST: 'Asia/Kolkata',
  JST: 'Asia/Tokyo',
  AEST: 'Australia/Sydney',
  AEDT: 'Australia/Sydney',
}
const CITY_TIME = /[ \u00a0](\p{Lu}\p{L}+(?: \p{Lu}\p{L}+)?) time(?![\w-])/uy
const REGIONS = ['Europe', 'Asia', 'America', 'Australia', 'Africa', 'Pacific', 'Atlantic']
const LETTERS = new RegExp(`[ \\u00a0]?(${Object.keys(ZONES).join('|')})(?![\\w+-])`, 'y')

/** Reads a time zone right after a time: "3pm EST", "7am Tokyo time". */
export function readZoneAt(text: string, start: number): { end: number; zone: string } | null {
  LETTERS.lastIndex = start
  const zone = ZONES[LETTERS.exec(text)?.[1] ?? '']
  return zone ? { end: LETTERS.lastIndex, zone } : readCityAt(text, start)
}

/** Only knows cities that a time zone is named after. */
function readCityAt(text: string, start: number): { end: number; zone: string } | null {
  CITY_TIME.lastIndex = start
  const city = CITY_TIME.exec(text)?.[1]?.replace(' ', '_')
  const zone = city && REGIONS.map((region) => `${region}/${city}`).find(isValidZoneName)
  return zone ? { end: CITY_TIME.lastIndex, zone } : null
}
