import type { NamedThing } from '@fendles/client/reads/namedThings'
import { withoutEscapes } from '@fendles/core/values/withoutEscapes'

/** How far the look-up of a thing is, together with what the person said of it. */
export type ThingState = 'found' | 'possible' | 'none' | 'looking'

/** Null for a thing that the person removed: it has no row. `isSaved`: it is in the library. */
export function thingState(named: NamedThing, isSaved: boolean): ThingState | null {
  const { status, verdict, verdictUrl, rejectedUrls } = named
  if (verdict === 'removed') return null
  const url = foundUrl(named)
  const isJudged = url !== null && verdictUrl === url
  if (url !== null && (rejectedUrls.includes(url) || (isJudged && verdict === 'rejected'))) {
    return status === 'none' ? 'none' : 'looking'
  }
  if (isSaved || (isJudged && verdict === 'confirmed')) return 'found'
  if (status === 'possible' || status === null) return url === null ? 'none' : 'possible'
  return status
}

/** The address that the look-up found, right or not. */
export function foundUrl({ match }: NamedThing): string | null {
  return match?.url?.trim() || null
}

/** What is no page to open: it is copied, called or written to. */
export type SpecialThing =
  | { kind: 'wifi'; network: string; password: string | null }
  | { kind: 'phone' | 'email'; value: string }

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
