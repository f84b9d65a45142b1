import type { Moment } from '@fendles/app/base/dates/useMoment'
import type { ListedKind } from '@fendles/app/base/frame/navigation/openThingList'
import { useRead } from '@fendles/app/base/library/useRead'
import type { ListSource } from '@fendles/app/parts/lists/useList'
import type { ThingInList } from '@fendles/app/parts/things/list/thingInList'
import { useThingsOfKind } from '@fendles/app/parts/things/list/useThingList'
import {
  linksAsArticles,
  linksWithoutThingRead,
  mergeNewestFirst,
} from '@fendles/client/reads/thingLists'
import { withNextOccurrences } from './eventDates'
import { useNextOccurrences } from './useNextOccurrences'

/** The list of articles also shows saved links that the server hasn't turned into articles yet. */
export function useThings(kind: ListedKind, moment: Moment): ListSource<ThingInList> {
  const isByDate = kind === 'event'
  const things = useThingsOfKind(kind, { newestFirst: !isByDate })
  const links = useRead(kind === 'article_paper' ? linksWithoutThingRead() : null, linksAsArticles)
  const next = useNextOccurrences(isByDate, moment)
  const all = mergeNewestFirst(things.data, links.data)
  return {
    ...things,
    data: isByDate && next ? withNextOccurrences(all, next, moment) : all,
    // Wait for the next occurrences of repeating events. But during the first download, while
    // `isFetched` is false, show the events that have already arrived.
    isBehind: next === null && things.isFetched,
  }
}
