import {
  linksAsArticles,
  listedThings,
  listedThingsRead,
  unreadLinksRead,
  withLinks,
} from '@fendles/client/reads/thingLists'
import type { FendleId } from '@fendles/core/ids/recordId'
import { type Moment, useMoment } from '../../../base/dates/useMoment'
import type { ListedKind } from '../../../base/frame/navigation/openThingList'
import { useLatest } from '../../../base/library/useLatest'
import { useRead } from '../../../base/library/useRead'
import { useFendleTree } from '../../../parts/fendles/fendleReads'
import { type List, type ListSource, useList } from '../../../parts/lists/useList'
import { useListView } from '../../../parts/lists/useListView'
import { withNextDates } from './eventDates'
import { fendle } from './thingFields'
import type { ThingInList } from './thingInList'
import { tableOf } from './thingLists'
import { useNextDates } from './useNextDates'

/** Some more than a screen holds. */
const FIRST_THINGS = 40

/** The things of a kind as the person wants to see them; at first those of a fendle, if one is given. */
export function useThingList(kind: ListedKind, fendleId: FendleId | null): List<ThingInList> {
  const table = tableOf(kind)
  const choices = useListView(table, fendleId && { [fendle.id]: [fendleId] })
  const { data: fendles, ...tree } = useFendleTree()
  const moment = useMoment()
  const source = useThings(kind, moment)
  // Without the tree, a filter by fendle looks like one of a deleted fendle, and would be left out.
  const isTreeUnread = fendles.byId.size === 0 && !tree.isFetched && !tree.isError
  const filtersByFendle = (choices.view.filters[fendle.id] ?? []).length > 0
  const isBehind = source.isBehind || (isTreeUnread && filtersByFendle)
  const around = { fendles, ...moment }
  return useList(table, { source: { ...source, isBehind }, choices, around })
}

/** The newest at once, then all. */
function useThings(kind: ListedKind, moment: Moment): ListSource<ThingInList> {
  const isByDate = kind === 'event'
  const first = useRead(isByDate ? null : listedThingsRead(kind, FIRST_THINGS), listedThings)
  const read = useRead(listedThingsRead(kind), listedThings)
  const latest = useLatest(read)
  const links = useRead(kind === 'article_paper' ? unreadLinksRead() : null, linksAsArticles)
  const next = useNextDates(isByDate, moment)
  const isBeginning = latest.length === 0 && !read.isFetched && !isByDate
  const things = withLinks(isBeginning ? first.data : latest, links.data)
  return {
    ...read,
    data: isByDate && next ? withNextDates(things, next, moment) : things,
    isBeginning,
    // What is here already shows while the library is still on its way.
    isBehind: next === null && read.isFetched,
    canCount: !isBeginning,
  }
}
