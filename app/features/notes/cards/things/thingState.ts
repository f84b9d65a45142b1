import type { NamedThing } from '@fendles/client/reads/things/namedThings'
import { withoutEscapes } from '@fendles/core/values/withoutEscapes'

/** The result of looking up a thing, or "looking" until it arrives. */
export type ThingState = 'found' | 'possible' | 'none' | 'looking'

/** Null if the person removed the thing from the note. */
export function thingState(named: NamedThing, isSaved: boolean): ThingState | null {
  const { status, verdict, verdictUrl, rejectedUrls } = named
  if (verdict === 'removed') return null
  const url = foundUrl(named)
  const isJudged = url !== null && verdictUrl === url
  if (url !== null && (rejectedUrls.includes(url) || (isJudged && verdict === 'rejected'))) {
    // After a rejection, the server looks for another page.
    return status === 'none' ? 'none' : 'looking'
  }
  if (isSaved || (isJudged && verdict === 'confirmed')) return 'found'
  if (status === 'possible' || status === null) return url === null ? 'none' : 'possible'
  return status
}

/** The address that was found, whether or not it is the right one. */
export function foundUrl({ match }: NamedThing): string | null {
  return match?.url?.trim() || null
}

export type SpecialThing =
  | { kind: 'wifi'; network: string; password: string | null }
  | { kind: 'phone' | 'email'; value: string }

/**
 * Phone numbers and email addresses are stored as links. A Wi-Fi network has no link, and its password is in `code`.
 */
export function specialThing(named: NamedThing): SpecialThing | null {
  const { kind, match, saidAs } = named
  const url = foundUrl(named)
  if (url === null) {
    const isWifi = match?.site?.trim().toLowerCase() === 'wi-fi' && (kind ?? 'other') === 'other'
    const network = saidAs.trim()
    return isWifi && network ? { kind: 'wifi', network, password: match.code || null } : null
  }
  const [, scheme, rest = ''] = /^(tel|mailto):(.*)$/is.exec(url) ?? []
  if (scheme === undefined) return null
  return scheme.toLowerCase() === 'tel'
    ? { kind: 'phone', value: withoutEscapes(rest).trim() }
    : { kind: 'email', value: withoutEscapes(rest.replace(/\?.*$/s, '')).trim() }
}
