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
const LETTERS = new RegExp(`[ \\u00a0]?(${Object.keys(ZONES).join('|')})(?![\\w+-])`, 'y')

/** Reads a time zone right after a time: "3pm EST". */
export function readZoneAt(text: string, start: number): { end: number; zone: string } | null {
  LETTERS.lastIndex = start
  const zone = ZONES[LETTERS.exec(text)?.[1] ?? '']
  return zone ? { end: LETTERS.lastIndex, zone } : null
}
