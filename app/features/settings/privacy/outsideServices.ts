import { CRASH_REPORTS_URL, USAGE_EVENTS_URL } from '@fendles/app/base/config/buildConfig'
import { groupBy } from '@fendles/core/values/groupBy'
import type { OutsideService } from '@fendles/core/wire/person'
import { servicesUsedByPhone } from './servicesUsedByPhone'

const PURPOSES: Record<string, string> = {
  ai: 'reads notes and answers questions',
  search: 'finds notes by meaning',
  speech: 'turns speech into text',
  places: 'finds places',
  map: 'draws the map',
  notifications: 'gives this phone an address for notifications',
  errors: 'receives reports of errors',
  usage: 'receives reports of how the app is used',
}

export function outsideServices(serverServices: readonly OutsideService[]) {
  const all = [...serverServices, ...servicesUsedByPhone, ...reportServices()]
  return [...groupBy(all, ({ host }) => host)].map(([host, services]) => {
    const purposes = new Set(services.map(({ work }) => PURPOSES[work] ?? work))
    return { host, work: [...purposes].join(', ') }
  })
}

function reportServices(): OutsideService[] {
  return [
    ...(CRASH_REPORTS_URL ? [{ work: 'errors', host: new URL(CRASH_REPORTS_URL).host }] : []),
    ...(USAGE_EVENTS_URL ? [{ work: 'usage', host: new URL(USAGE_EVENTS_URL).host }] : []),
  ]
}
