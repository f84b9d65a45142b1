import {
  linksAsArticles,
  unreadLinksRead,
  withThingsToCome,
} from '@fendles/client/reads/thingLists'
import type { Moment } from '../../../base/dates/useMoment'
import type { ListedKind } from '../../../base/frame/navigation/openThingList'
import { useRead } from '../../../base/library/useRead'
import type { ListSource } from '../../../parts/lists/useList'
import type { ThingInList } from '../../../parts/things/list/thingInList'
import { useThingsOfKind } from '../../../parts/things/list/useThingList'
import { withNextDates } from './eventDates'
import { useNextDates } from './useNextDates'

/** The things of a kind, with the links that will be articles and the next dates of events. */
export function useThings(kind: ListedKind, moment: Moment): ListSource<ThingInList> {
  const isByDate = kind === 'event'
  const things = useThingsOfKind(kind, { newestFirst: !isByDate })
  const links = useRead(kind === 'article_paper' ? unreadLinksRead() : null, linksAsArticles)
  const next = useNextDates(isByDate, moment)
  const all = withThingsToCome(things.data, links.data)
  return {
    ...things,
    data: isByDate && next ? withNextDates(all, next, moment) : all,
    // What is here already shows while the library is still on its way.
    isBehind: next === null && things.isFetched,
  }
}
