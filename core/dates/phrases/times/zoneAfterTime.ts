import { isValidZoneName } from '../../zones'
import { DAY_NAME, MONTH_NAMES } from '../datePatterns'

/** `zone` is null if the words name a time zone that isn't known, so the time can't be understood. */
type FoundZone = { end: number; zone: string | null }

// Time zones rather than fixed offsets, because people write "EST" in summer as well.
const ABBREVIATIONS: Record<string, string> = {
  UTC: 'UTC',
  GMT: 'UTC',
  UK: 'Europe/London',
  BST: 'Europe/London',
  CET: 'Europe/Berlin',
  CEST: 'Europe/Berlin',
  EET: 'Europe/Athens',
  EEST: 'Europe/Athens',
  MSK: 'Europe/Moscow',
  ET: 'America/New_York',
  EST: 'America/New_York',
  EDT: 'America/New_York',
  CST: 'America/Chicago',
  CDT: 'America/Chicago',
  MST: 'America/Denver',
  MDT: 'America/Denver',
  PST: 'America/Los_Angeles',
  PDT: 'America/Los_Angeles',
  SAST: 'Africa/Johannesburg',
  PKT: 'Asia/Karachi',
  IST: 'Asia/Kolkata',
  NPT: 'Asia/Kathmandu',
  WIB: 'Asia/Jakarta',
  PHT: 'Asia/Manila',
  SGT: 'Asia/Singapore',
  HKT: 'Asia/Hong_Kong',
  KST: 'Asia/Seoul',
  JST: 'Asia/Tokyo',
  AWST: 'Australia/Perth',
  AEST: 'Australia/Sydney',
  AEDT: 'Australia/Sydney',
  NZST: 'Pacific/Auckland',
  NZDT: 'Pacific/Auckland',
  HST: 'Pacific/Honolulu',
}
/** Abbreviations that people also type in lower case. */
export const ZONE_LETTERS =
  'et|ist|sgt|hkt|utc|gmt|bst|cet|cest|est|edt|cst|cdt|mst|mdt|pst|pdt|jst|kst|aest|aedt|nzst|nzdt'
const LETTERS = new RegExp(
  `[ \\u00a0]?(${Object.keys(ABBREVIATIONS).join('|')}|${ZONE_LETTERS})(?![\\w-]|\\+)`,
  'y',
)
const OFFSET = /[ \u00a0]?(?:UTC|GMT) ?([+-])(\d\d?)(?::?([0-5]\d))?(?![\d:])/iy
const NO_NAME = `(?! ?(?!(?:on|${DAY_NAME}|${MONTH_NAMES})\\b)[\\w-])`
/** "3pm PT" may be Pacific Time or a lesson with a personal trainer. */
const UNCLEAR = new RegExp(` (?:PT|CT|MT)${NO_NAME}`, 'iy')

/** "Noon Pacific", but not "5pm central station" */
const US_ZONE = new RegExp(` (eastern|central|mountain|pacific)${NO_NAME}`, 'iy')

/** There are no `Etc` zones for these. */
const HALF_HOURS: Record<string, string> = {
  '+3:30': 'Asia/Tehran',
  '+5:30': 'Asia/Kolkata',
  '+5:45': 'Asia/Kathmandu',
  '+9:30': 'Australia/Darwin',
}

/** Names for time zones, besides the cities that they are named after. */
const ZONE_NAMES: [zone: string, names: string][] = [
  ['Europe/London', 'uk|british|manchester|edinburgh|glasgow'],
  ['Europe/Berlin', 'german|germany|munich|hamburg|frankfurt|cologne|central european'],
  ['Europe/Paris', 'french|france|lyon'],
  ['Europe/Madrid', 'spanish|spain|barcelona'],
  ['Europe/Rome', 'italian|italy|milan'],
  ['Europe/Zurich', 'swiss|geneva|basel'],
  ['Europe/Dublin', 'irish|ireland'],
  ['Europe/Lisbon', 'porto|portuguese|portugal'],
  ['America/New_York', 'ny|nyc|eastern|east coast|boston|miami|washington|dc|atlanta|philly'],
  ['America/Chicago', 'central|texas|houston|dallas|austin'],
  ['America/Denver', 'mountain|mtn'],
  ['America/Los_Angeles', 'la|sf|san francisco|pacific|west coast|seattle|california|san diego'],
  ['Asia/Kolkata', 'indian|india|delhi|mumbai|bangalore'],
  ['Asia/Shanghai', 'chinese|china|beijing'],
  ['Asia/Tokyo', 'japanese|japan|osaka|kyoto'],
  ['Asia/Kathmandu', 'nepali|nepal'],
  ['Asia/Bangkok', 'thai|thailand'],
]
const ZONE_BY_NAME = new Map(
  ZONE_NAMES.flatMap(([zone, names]) => names.split('|').map((name) => [name, zone])),
)
const NAMED_TIME = /[ \u00a0](\p{L}+(?: \p{L}+)?) ([Tt]ime)(?![\w-])/uy
const IN_BRACKETS = /[ \u00a0]?[([]([^()[\]]{2,30})[)\]]/y
const REGIONS = ['Europe', 'Asia', 'America', 'Australia', 'Africa', 'Pacific', 'Atlantic']
/** "Saturday 3pm party time" */
const NO_PLACE =
  /^(?:party|tea|lunch|dinner|play|story|bed|bath|nap|family|quiet|screen|quality|free|full|part|half|first|last|next|this|some|any|fun|snack|game|show|circle|prime|me)$/i
const ELSEWHERE = /^(?:their|his|her|your|there)$/i

/** Reads a time zone right after a time: "3pm EST", "3pm (EST)", "7am Tokyo time". */
export function readZoneAt(text: string, start: number): FoundZone | null {
  IN_BRACKETS.lastIndex = start
  const inside = IN_BRACKETS.exec(text)?.[1]
  if (inside === undefined) return readPlainZoneAt(text, start)
  const end = IN_BRACKETS.lastIndex
  const found = readPlainZoneAt(` ${inside}`, 0)
  return found?.end === inside.length + 1 ? { ...found, end } : null
}

function readPlainZoneAt(text: string, start: number): FoundZone | null {
  for (const pattern of [LETTERS, OFFSET, UNCLEAR, US_ZONE, NAMED_TIME]) pattern.lastIndex = start
  const offset = OFFSET.exec(text)
  if (offset) {
    const [, sign, hours, minutes = '00'] = offset
    // These names have the opposite sign: Etc/GMT-2 is two hours ahead of UTC.
    const wholeHours = `Etc/GMT${sign === '+' ? '-' : '+'}${Number(hours)}`
    const name = minutes === '00' ? wholeHours : HALF_HOURS[`${sign}${Number(hours)}:${minutes}`]
    return { end: OFFSET.lastIndex, zone: name && isValidZoneName(name) ? name : null }
  }
  const letters = LETTERS.exec(text)?.[1]
  if (letters) return { end: LETTERS.lastIndex, zone: ABBREVIATIONS[letters.toUpperCase()] ?? null }
  if (UNCLEAR.test(text)) return { end: UNCLEAR.lastIndex, zone: null }
  const usZone = US_ZONE.exec(text)?.[1]
  if (usZone) return { end: US_ZONE.lastIndex, zone: zoneNamed(usZone) ?? null }
  const [, name, time] = NAMED_TIME.exec(text) ?? []
  if (!name) return null
  const end = NAMED_TIME.lastIndex
  const zone = zoneNamed(name)
  if (zone) return { end, zone }
  // "Saturday 3pm Craft Time"
  if (time === 'Time') return null
  const isElsewhere = ELSEWHERE.test(name) || (/^\p{Lu}/u.test(name) && !NO_PLACE.test(name))
  return isElsewhere ? { end, zone: null } : null
}

function zoneNamed(name: string): string | undefined {
  const city = name
    .split(' ')
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1).toLowerCase())
    .join('_')
  return (
    ZONE_BY_NAME.get(name.toLowerCase()) ??
    REGIONS.map((region) => `${region}/${city}`).find(isValidZoneName)
  )
}
