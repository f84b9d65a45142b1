import { groupBy } from '../../values/groupBy'
import { type FieldMerge, mergeFields } from './calendarFieldMerge'
import {
  isEmptyBase,
  normalizeFields,
  SYNCED_FIELDS,
  type SyncedFields,
  sameKeyValue,
} from './calendarFields'
import {
  fieldsOnPhone,
  matchMovedSeries,
  type SeriesLink,
  type SeriesStoreEvent,
} from './movedSeries'

/** The tie between an event of the library and one of the phone's calendar. */
export type LinkPlan = SeriesLink & {
  externalId: string
  /** As the phone's calendar is marked now, and as the link last noted it. */
  readOnly: boolean
  readOnlyStored?: boolean | null
  fendlesUpdatedAt: string | null
  /** What the person chose for the phone's event when deleting the library's. */
  fendlesDelete: 'delete_there' | 'keep_there' | null
  fendlesDeletedAt: string | null
}

export type StoreEventPlan = SeriesStoreEvent & {
  externalId: string
  modifiedAt: string | null
  /** The link that it is known to belong to, whatever its key is now. */
  linkId: string | null
}

export type PairPlan<Link, Store> = FieldMerge & {
  link: Link
  store: Store
  newExternalId: string | null
  linkChanged: boolean
  clearFendlesDelete: boolean
}

export type WindowPlan<Link, Store> = {
  pairs: PairPlan<Link, Store>[]
  /** Pairs with nothing to do. */
  unchanged: number
  /** Events of the library that the phone doesn't have yet. */
  toCreate: Link[]
  /** Phone events whose library event was deleted along with them. */
  toDelete: { link: Link; store: Store }[]
  /** Links whose phone event is gone. */
  vanished: Link[]
  /** Phone events that no link knows. */
  unknown: Store[]
}

type Request<Link, Store> = {
  links: readonly Link[]
  storeEvents: readonly Store[]
  /** Whether a key only stands in until the phone has the event. */
  isPendingKey: (externalId: string) => boolean
}

/** Pairs the links of a read window with the phone's events and says what each pair needs. */
export function planWindow<Link extends LinkPlan, Store extends StoreEventPlan>({
  links,
  storeEvents,
  isPendingKey,
}: Request<Link, Store>): WindowPlan<Link, Store> {
  const plan: WindowPlan<Link, Store> = {
    pairs: [],
    unchanged: 0,
    toCreate: [],
    toDelete: [],
    vanished: [],
    unknown: [],
  }
  const addPair = (link: Link, store: Store, how: { isRekeyed: boolean; appAsBase: boolean }) => {
    if (link.fendlesDeletedAt !== null) {
      if (link.fendlesDelete === 'delete_there') plan.toDelete.push({ link, store })
      return
    }
    const pair = planPair(link, store, how)
    if (pair) plan.pairs.push(pair)
    else plan.unchanged += 1
  }

  const byKey = new Map(storeEvents.map((event) => [event.externalId, event]))
  const unkeyed: Link[] = []
  for (const link of links) {
    const store = byKey.get(link.externalId)
    if (store) addPair(link, store, { isRekeyed: false, appAsBase: false })
    else unkeyed.push(link)
  }
  const knownKeys = new Set(links.map(({ externalId }) => externalId))
  const free = freeEvents(storeEvents.filter(({ externalId }) => !knownKeys.has(externalId)))

  const lost: Link[] = []
  for (const link of unkeyed) {
    const isPending = isPendingKey(link.externalId)
    const store = free.takeOwn(link) ?? free.take(link, { strict: !isPending })
    if (store) addPair(link, store, { isRekeyed: true, appAsBase: isPending })
    else if (!isPending) lost.push(link)
    else if (link.fendlesDeletedAt === null) plan.toCreate.push(link)
  }
  const elsewhere = new Map(lost.map((link) => [link.linkId, free.takeElsewhere(link)]))
  const stillLost = lost.filter(({ linkId }) => !elsewhere.get(linkId))
  const moved = matchMovedSeries(stillLost, free.rest())
  for (const link of lost) {
    const store = elsewhere.get(link.linkId) ?? moved.get(link.linkId)
    if (store) addPair(link, store, { isRekeyed: true, appAsBase: false })
    else plan.vanished.push(link)
  }
  const taken = new Set(moved.values())
  plan.unknown = free.rest().filter((event) => !taken.has(event))
  return plan
}

function planPair<Link extends LinkPlan, Store extends StoreEventPlan>(
  link: Link,
  store: Store,
  { isRekeyed, appAsBase }: { isRekeyed: boolean; appAsBase: boolean },
): PairPlan<Link, Store> | null {
  const hasNoBase = isEmptyBase(link.base)
  const merge = mergeFields({
    base: appAsBase && hasNoBase ? link.fendles : link.base,
    fendles: link.fendles,
    store: store.fields,
    fendlesUpdatedAt: link.fendlesUpdatedAt,
    storeModifiedAt: store.modifiedAt,
    readOnly: link.readOnly,
  })
  const linkChanged =
    isRekeyed ||
    hasNoBase ||
    !sameFields(link.base ?? {}, merge.next) ||
    link.seriesId !== store.seriesId ||
    link.calendarId !== store.calendarId ||
    (link.readOnlyStored ?? link.readOnly) !== link.readOnly
  const clearFendlesDelete = link.fendlesDelete !== null
  const hasChanges = Object.keys({ ...merge.toFendles, ...merge.toStore }).length > 0
  if (!hasChanges && !linkChanged && !clearFendlesDelete) return null
  const newExternalId = isRekeyed ? store.externalId : null
  return { ...merge, link, store, newExternalId, linkChanged, clearFendlesDelete }
}

/** Phone events that no link knows by their keys, each to be taken at most once. */
function freeEvents<Store extends StoreEventPlan>(events: readonly Store[]) {
  const free = new Set(events)
  const byLink = new Map(events.map((event) => [event.linkId, event]))
  const byContent = groupBy(events, ({ fields }) => contentKeyOf(fields))
  const take = (found: Store | undefined) => (found && free.delete(found) ? found : null)
  const takeAlike = (link: SeriesLink, fits: (event: Store, isSame: boolean) => boolean) => {
    const fields = fieldsOnPhone(link)
    const alike = byContent.get(contentKeyOf(fields)) ?? []
    return take(
      alike.find((event) => free.has(event) && fits(event, sameFields(event.fields, fields))),
    )
  }
  return {
    takeOwn: (link: SeriesLink) => take(byLink.get(link.linkId)),
    /** In the same calendar, by name and start; `strict` asks for the same fields throughout. */
    take: (link: SeriesLink, { strict }: { strict: boolean }) =>
      takeAlike(
        link,
        (event, isSame) => event.calendarId === link.calendarId && (isSame || !strict),
      ),
    /** Phones may make an event anew when it is moved to another calendar. */
    takeElsewhere: (link: SeriesLink) => takeAlike(link, (_event, isSame) => isSame),
    rest: () => [...free],
  }
}

/** The same for events that may be one: by their calendar, name and start. */
export function looseKeyOf(calendarId: string, fields: Partial<SyncedFields>): string {
  return `${calendarId} ${contentKeyOf(fields)}`
}

function contentKeyOf(fields: Partial<SyncedFields>): string {
  const { name, allDay, startDay, startsAt } = normalizeFields(fields)
  return JSON.stringify([name, allDay ? startDay : startsAt])
}

function sameFields(a: Partial<SyncedFields>, b: Partial<SyncedFields>): boolean {
  const [left, right] = [normalizeFields(a), normalizeFields(b)]
  return SYNCED_FIELDS.every((key) => sameKeyValue(left, right, key))
}
