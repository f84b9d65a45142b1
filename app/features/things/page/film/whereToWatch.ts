import type { Moment } from '@fendles/app/base/dates/useMoment'
import { safeLink } from '@fendles/app/parts/things/thingUrl'
import { dayMonthToken } from '@fendles/core/dates/dayWording'
import { isoInstant } from '@fendles/core/dates/isoInstant'
import { dayDiffInZone } from '@fendles/core/dates/zones'
import type { WatchProviders } from '@fendles/core/things/watchProviders'
import { factLine } from '@fendles/core/wording/factLine'

export type WatchService = { key: string; name: string; logoUrl: string | null }
export type WatchGroup = { label: string; services: WatchService[] }

export type WhereToWatch = {
  groups: WatchGroup[]
  /** The page that lists all services. */
  link: string | null
  /** For example "From TMDB · GB". */
  source: string
  /** When the services were last checked. Null if unknown. */
  checked: { days: number; day: string } | null
}

/** In the order in which they are shown. */
const WAYS = [
  ['stream', 'Stream'],
  ['free', 'Free'],
  ['ads', 'With ads'],
  ['rent', 'Rent'],
  ['buy', 'Buy'],
] as const

/** Null if no service is known. `region` is the country set on the phone. */
export function whereToWatch(
  providers: WatchProviders | undefined,
  { moment, region }: { moment: Moment; region: string | null },
): WhereToWatch | null {
  if (!providers) return null
  const groups = WAYS.flatMap(([way, label]) => {
    const services = servicesOf(providers[way] ?? [])
    return services.length > 0 ? [{ label, services }] : []
  })
  if (groups.length === 0) return null
  const listedIn = providers.region.trim().toUpperCase()
  return {
    groups,
    link: safeLink(providers.link),
    source: factLine(['From TMDB', listedIn !== region && listedIn]) ?? '',
    checked: checkOf(providers.checkedAt, moment),
  }
}

function checkOf(checkedAt: string, { now, zone }: Moment): WhereToWatch['checked'] {
  const instant = isoInstant(checkedAt.trim(), zone)
  if (instant === null) return null
  const day = dayMonthToken(new Date(instant), now, zone)
  return { days: dayDiffInZone(instant, now, zone), day }
}

function servicesOf(listed: NonNullable<WatchProviders['stream']>): WatchService[] {
  const services = new Map<string, WatchService>()
  for (const { id, name: stored, logoUrl } of listed) {
    const name = stored.trim()
    const key = id ? `id:${id}` : `name:${name.toLowerCase()}`
    if (name === '' || services.has(key)) continue
    services.set(key, { key, name, logoUrl: logoUrl?.trim() || null })
  }
  return [...services.values()]
}
