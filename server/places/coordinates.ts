import { type Coordinates, isValidCoord } from '@fendles/core/places/mapRegion'

const DEGREES = String.raw`([NSEW])?\s*([+-]?\d{1,3}(?:\.\d{1,20})?)\s*(?:°\s*(?:(\d{1,2}(?:\.\d{1,20})?)\s*['′’]\s*(?:(\d{1,2}(?:\.\d{1,20})?)\s*["″”]\s*)?)?)?([NSEW])?`
const PAIR = new RegExp(String.raw`^(?:geo:|loc:)?\s*${DEGREES}(?:\s*[,;]\s*|\s+)${DEGREES}$`, 'i')

/** Requires two decimals or a degree sign, because "3, 2" could also be a score. */
const IS_EXACT = /\.\d\d|°/

/** Parses texts such as "57.70, 11.96" or `57°42'0"N 11°57'36"E`. Null if the text contains anything else. */
export function coordinatesIn(text: string): Coordinates | null {
  const trimmed = text.length > 100 ? '' : text.trim().replaceAll('−', '-')
  const found = IS_EXACT.test(trimmed) ? PAIR.exec(trimmed) : null
  if (!found) return null
  const [first, second] = [degreesOf(found.slice(1, 6)), degreesOf(found.slice(6, 11))]
  const [lat, lng] = /[EW]/.test(first.side) ? [second, first] : [first, second]
  const isMixed = /[EW]/.test(lat.side) || /[NS]/.test(lng.side)
  return isMixed ? null : validPoint(lat.degrees, lng.degrees)
}

function degreesOf([before, whole = '', minutes, seconds, after]: (string | undefined)[]) {
  const side = (before ?? after ?? '').toUpperCase()
  const size = Math.abs(Number(whole)) + Number(minutes ?? 0) / 60 + Number(seconds ?? 0) / 3600
  const isNegative = whole.startsWith('-') || side === 'S' || side === 'W'
  return { side, degrees: isNegative ? -size : size }
}

/** Null if the coordinates are invalid or both zero, which many programs use for an unknown place. */
export function validPoint(lat: unknown, lng: unknown): Coordinates | null {
  const point = { lat: numberOf(lat), lng: numberOf(lng) }
  const isNowhere = point.lat === 0 && point.lng === 0
  return isValidCoord(point.lat, point.lng) && !isNowhere ? point : null
}

function numberOf(value: unknown): number {
  const isNumber = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '')
  return isNumber ? Math.round(Number(value) * 1e6) / 1e6 : Number.NaN
}
