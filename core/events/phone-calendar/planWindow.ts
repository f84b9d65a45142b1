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
  type SeriesPhoneEvent,
} from './movedSeries'

/** The link between an event in the library and one in the phone's calendar. */
export type LinkPlan = SeriesLink & {
  externalId: string
  /** The `externalId` is only a placeholder until the phone has created the event. */
  isPending: boolean
  readOnly: boolean
  /** The value of `readOnly` when the link was last saved. */
  readOnlyStored?: boolean | null
  libraryUpdatedAt: string | null
  /** What should happen to the phone's event after the library's event was deleted. */
  fendlesDelete: 'delete_there' | 'keep_there' | null
  libraryDeletedAt: string | null
}

/** An event in the phone's calendar. */
export type PhoneEventPlan = SeriesPhoneEvent & {
  externalId: string
  modifiedAt: string | null
  /** The link this event is known to belong to, even if its `externalId` has changed. */
  linkId: string | null
}

export type PairPlan<Link, Found> = FieldMerge & {
  link: Link
  phoneEvent: Found
}

export type WindowPlan<Link, Found> = {
  pairs: PairPlan<Link, Found>[]
  /** Events in the library that aren't in the phone's calendar yet. */
  toCreate: Link[]
  /** Phone events to delete, because their library event was deleted. */
  toDelete: { link: Link; phoneEvent: Found }[]
  /** Links whose phone event wasn't found. */
  vanished: Link[]
  /** Phone events without a link. */
  unknown: Found[]
}

/** Matches links with the phone's events in a time window and decides what to do with each pair. */
export function planWindow<Link extends LinkPlan, Found extends PhoneEventPlan>(
  links: readonly Link[],
  phoneEvents: readonly Found[],
): WindowPlan<Link, Found> {
  const plan: WindowPlan<Link, Found> = {
    pairs: [],
    toCreate: [],
    toDelete: [],
    vanished: [],
    unknown: [],
  }
  // `isRekeyed`: the phone's event has a new `externalId`. `libraryAsBase`: the phone has just created it from the
  // library's event, so any differences are changes made on the phone.
  const addPair = (
    link: Link,
    phoneEvent: Found,
    how: { isRekeyed: boolean; libraryAsBase: boolean },
  ) => {
    if (link.libraryDeletedAt !== null) {
      if (link.fendlesDelete === 'delete_there') plan.toDelete.push({ link, phoneEvent })
      return
    }
    const pair = planPair(link, phoneEvent, how)
    if (pair) plan.pairs.push(pair)
  }

  const byKey = new Map(phoneEvents.map((event) => [event.externalId, event]))
  const unpaired: Link[] = []
  for (const link of links) {
    const phoneEvent = byKey.get(link.externalId)
    if (phoneEvent) addPair(link, phoneEvent, { isRekeyed: false, libraryAsBase: false })
    else unpaired.push(link)
  }
  const linkedKeys = new Set(links.map(({ externalId }) => externalId))
  const free = freeEvents(phoneEvents.filter(({ externalId }) => !linkedKeys.has(externalId)))

  const lost: Link[] = []
  for (const link of unpaired) {
    const { isPending } = link
    const phoneEvent = free.takeByLinkId(link) ?? free.take(link, { strict: !isPending })
    if (phoneEvent) addPair(link, phoneEvent, { isRekeyed: true, libraryAsBase: isPending })
    else if (!isPending) lost.push(link)
    else if (link.libraryDeletedAt === null) plan.toCreate.push(link)
  }
  const elsewhere = new Map(lost.map((link) => [link.linkId, free.takeElsewhere(link)]))
  const stillLost = lost.filter(({ linkId }) => !elsewhere.get(linkId))
  const moved = matchMovedSeries(stillLost, free.rest())
  for (const link of lost) {
    const phoneEvent = elsewhere.get(link.linkId) ?? moved.get(link.linkId)
    if (phoneEvent) addPair(link, phoneEvent, { isRekeyed: true, libraryAsBase: false })
    else plan.vanished.push(link)
  }
  const taken = new Set(moved.values())
  plan.unknown = free.rest().filter((event) => !taken.has(event))
  return plan
}

function planPair<Link extends LinkPlan, Found extends PhoneEventPlan>(
  link: Link,
  phoneEvent: Found,
  { isRekeyed, libraryAsBase }: { isRekeyed: boolean; libraryAsBase: boolean },
): PairPlan<Link, Found> | null {
  const hasNoBase = isEmptyBase(link.base)
  const merge = mergeFields({
    base: libraryAsBase && hasNoBase ? link.libraryFields : link.base,
    libraryFields: link.libraryFields,
    phoneFields: phoneEvent.fields,
    libraryUpdatedAt: link.libraryUpdatedAt,
    phoneModifiedAt: phoneEvent.modifiedAt,
    readOnly: link.readOnly,
  })
  const linkChanged =
    isRekeyed ||
    link.fendlesDelete !== null ||
    hasNoBase ||
    !sameFields(link.base ?? {}, merge.mergedFields) ||
    link.seriesId !== phoneEvent.seriesId ||
    link.calendarId !== phoneEvent.calendarId ||
    (link.readOnlyStored ?? link.readOnly) !== link.readOnly
  const hasChanges =
    Object.keys({ ...merge.changesForLibrary, ...merge.changesForPhone }).length > 0
  return hasChanges || linkChanged ? { ...merge, link, phoneEvent } : null
}

/** Phone events whose `externalId` isn't in any link. Each can be taken once. */
function freeEvents<Found extends PhoneEventPlan>(events: readonly Found[]) {
  const free = new Set(events)
  const byLink = new Map(events.map((event) => [event.linkId, event]))
  const byContent = groupBy(events, ({ fields }) => contentKeyOf(fields))
  const claim = (event: Found | undefined) => (event && free.delete(event) ? event : null)
  const takeAlike = (link: SeriesLink, fits: (event: Found, isSame: boolean) => boolean) => {
    const fields = fieldsOnPhone(link)
    const alike = byContent.get(contentKeyOf(fields)) ?? []
    return claim(
      alike.find((event) => free.has(event) && fits(event, sameFields(event.fields, fields))),
    )
  }
  return {
    takeByLinkId: (link: SeriesLink) => claim(byLink.get(link.linkId)),
    /** Finds an event in the same calendar with the same name and start; with `strict`, all fields must match. */
    take: (link: SeriesLink, { strict }: { strict: boolean }) =>
      takeAlike(
        link,
        (event, isSame) => event.calendarId === link.calendarId && (isSame || !strict),
      ),
    /**
     * Finds an event with the same fields in any calendar. Phones may replace an event with a new
     * one when it moves to another calendar.
     */
    takeElsewhere: (link: SeriesLink) => takeAlike(link, (_event, isSame) => isSame),
    rest: () => [...free],
  }
}

/** Events with the same key may be the same event. */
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
