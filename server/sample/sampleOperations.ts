/*
 * Turns the nested sample library into a flat list of sync operations. The code walks down from
 * fendle to entry to linked thing, and each step hands its operations to one shared writer, which
 * gives them ids and drops repeats. Sample ids are hashes of names, so a note can point to an
 * event or another note without looking it up, whichever is written first. Creation times are
 * counted back from the sample clock, which keeps the library equally old whenever it is made.
 */
import { type EventTimes, type EventWhen, eventTimesOf } from '@fendles/core/events/eventTimes'
import { FENDLE_STATION_PIGMENTS } from '@fendles/core/fendles/colour'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import { sha256Hex } from '@fendles/core/ids/digests'
import { type FendleId, idFrom, type NoteId, type ThingId } from '@fendles/core/ids/recordId'
import { noteAddress } from '@fendles/core/links/noteLinks'
import { initialNoteState } from '@fendles/core/note-document/initialNoteState'
import { anchorize, type BlockAnchor } from '@fendles/core/tasks/blockAnchor'
import { planTasksOfNewNote } from '@fendles/core/tasks/checklists/hand-over/planLineTasks'
import { checkTaskDay, oldFieldsFromDay } from '@fendles/core/tasks/taskDay'
import { recordOf } from '@fendles/core/values/recordOf'
import type { NewOperation } from '@fendles/core/wire/operations'
import * as Y from 'yjs'
import { chanceOf, type SampleClock } from './sampleClock'
import type {
  SampleEntry,
  SampleEvent,
  SampleFendle,
  SampleNote,
  SampleTask,
  SampleThing,
} from './sampleTypes'

/**
 * The age of the fendles in days. An entry dated further back than this would be older than the
 * fendle that holds it.
 */
const FENDLE_AGE_DAYS = 930

export type SentOperation = NewOperation & { opId: string; clientUpdatedAt: string }

type Addresses = {
  site: string
  /** The address at which the server serves stored pictures of pages and things. */
  pictures: string
}

type Writer = Addresses & { clock: SampleClock; send(madeAt: string, op: NewOperation): void }

/** The same name always gets the same id, so tests can look up notes and fendles by name. */
export function sampleId<Id extends string>(name: string): Id {
  // Cuts the first 32 hex digits of the hash into groups of 8, 4, 4, 4 and 12, the layout of a
  // UUID, and ignores the rest.
  const [, ...parts] = /^(.{8})(.{4})(.{4})(.{4})(.{12})/.exec(sha256Hex(name)) ?? []
  return idFrom<Id>(parts.join('-'))
}

export const sampleNoteId = (name: string) => sampleId<NoteId>(`note ${name}`)

/** `path` looks like "/Travel/Lisbon". */
export const sampleFendleId = (path: string) => sampleId<FendleId>(`fendle ${path}`)

/**
 * A twin tells apart two things of the same kind and name. Without one, a place called Lisbon
 * hashes "place Lisbon". Changing this text would give the things new ids, and links made from the
 * old ones would no longer match.
 */
export const sampleThingId = ({ kind, name, twin }: Pick<SampleThing, 'kind' | 'name' | 'twin'>) =>
  sampleId<ThingId>([kind, name, twin].filter(Boolean).join(' '))

export const sampleEventId = (name: string) => sampleId<ThingId>(`event ${name}`)

export const samplePictureId = (file: string) => sampleId(`kept picture ${file}`)

/** The operations that a phone would have sent over the years to create this library. */
export function sampleOperations(
  library: SampleFendle[],
  { clock, ...addresses }: Addresses & { clock: SampleClock },
): SentOperation[] {
  // A map returns its values in the order they were added, so a fendle stays ahead of its entries
  // and inner fendles.
  const sent = new Map<string, SentOperation>()
  const writer: Writer = {
    clock,
    ...addresses,
    send(madeAt, op) {
      const { entityId, categoryId, field } = recordOf(op.payload)
      // The last part tells apart operations on the same record: the linked thing, the fendle it
      // is filed in, or the corrected field. A place mentioned by two notes is thus created once
      // but linked twice. It also means that a second upsert of one thing is dropped even if its
      // details differ.
      const opId = sampleId(`${op.entity} ${op.entityId} ${entityId ?? categoryId ?? field}`)
      // If two notes are about the same place, only the first creates it.
      if (!sent.has(opId)) sent.set(opId, { ...op, opId, clientUpdatedAt: madeAt })
    },
  }
  writeFendles(writer, library)
  return [...sent.values()]
}

function writeFendles(writer: Writer, fendles: SampleFendle[], parent = ''): void {
  for (const [sortOrder, fendle] of fendles.entries()) {
    const { name, icon = null, colour, description = null, holds = [] } = fendle
    const path = `${parent}/${name}`
    const id = sampleFendleId(path)
    writer.send(writer.clock.ago(FENDLE_AGE_DAYS, path), {
      entity: 'category',
      entityId: id,
      op: 'upsert',
      payload: {
        name,
        parentId: parent === '' ? null : sampleFendleId(parent),
        color: colour ? FENDLE_STATION_PIGMENTS[colour] : null,
        icon,
        description,
        sortOrder,
      },
    })
    // A top-level fendle has an empty `parent`, which must become null to match the `parentId`
    // that was sent.
    const isInbox = isInboxFendle({ name, parentId: parent || null })
    for (const entry of holds) writeEntry(writer, entry, { id, isInbox })
    writeFendles(writer, fendle.fendles ?? [], path)
  }
}

type Target = { id: FendleId; isInbox: boolean }

/**
 * Entries are told apart by the key they have. Things have none of the three keys, so they must
 * come last.
 */
function writeEntry(writer: Writer, entry: SampleEntry, fendle: Target): void {
  if ('note' in entry) writeNote(writer, entry, fendle)
  else if ('task' in entry) writeTask(writer, entry, fendle)
  else if ('event' in entry) writeEvent(writer, entry, fendle)
  else writeThing(writer, entry, { fendle, madeAt: writer.clock.ago(ageOf(entry), entry.name) })
}

/**
 * A thing without an age gets one from 20 days upwards: a chance of 0.5 gives 20 + 150 = 170 days.
 * This is for things that lie directly in a fendle; those of a note take the note's time.
 */
const ageOf = ({ name, daysAgo = 20 + Math.floor(chanceOf(name) * 300) }: SampleThing) => daysAgo

function writeNote(writer: Writer, note: SampleNote, fendle: Target): void {
  const { title = null, pinned, about = [], page } = note
  // "{note Soup}" becomes the address of the note called Soup. The address is computed from the
  // name alone, so that note may come later in the library.
  const content = note.text
    .replaceAll('{site}', writer.site)
    .replace(/\{note ([^}]+)\}/g, (_, name: string) => noteAddress(sampleNoteId(name)))
  const id = sampleNoteId(note.note)
  const madeAt = writer.clock.ago(note.daysAgo, note.note)
  writer.send(madeAt, {
    entity: 'item',
    entityId: id,
    op: 'upsert',
    payload: {
      content,
      title,
      source: note.isImported ? 'import' : 'text',
      ...(pinned && { pinnedAt: madeAt }),
    },
  })
  fileNote(writer, { id, content, madeAt }, fendle)
  writeChecklists(writer, { id, content, title, madeAt })
  // The things are filed in the note's fendle. One that was sent before isn't created again, but
  // it still gets the link to this note.
  for (const thing of page ? [page, ...about] : about) {
    const thingId = writeThing(writer, thing, { fendle, madeAt })
    linkThing(writer, { noteId: id, thingId, madeAt, anchor: anchorOf(content, thing.name) })
  }
  // Only the links are made here, so each name must belong to an event that is an entry of the
  // library.
  for (const name of note.events ?? []) {
    linkThing(writer, { noteId: id, thingId: sampleEventId(name), madeAt })
  }
}

/** Null if the note doesn't mention the thing. */
function anchorOf(content: string, name: string): BlockAnchor | null {
  // Only the first mention counts. In "Buy Soup today", the name "Soup" covers the characters from
  // 4 up to 8.
  const start = content.indexOf(name)
  return start === -1 ? null : anchorize(content, start, start + name.length)
}

type MadeNote = { id: NoteId; content: string; madeAt: string }

/**
 * Notes in the inbox are filed directly and marked as needing no confirmation. For other fendles
 * there is no `item_category` operation: the correction from no fendle to the chosen one carries
 * the filing.
 */
function fileNote(writer: Writer, { id, content, madeAt }: MadeNote, fendle: Target): void {
  const note = { itemId: id, itemContent: content }
  const correction = { entity: 'correction', entityId: id, op: 'upsert' } as const
  if (fendle.isInbox) {
    const payload = { categoryId: fendle.id, assignedBy: 'user' } as const
    writer.send(madeAt, { entity: 'item_category', entityId: id, op: 'upsert', payload })
    // Without this correction, the note would still be waiting to be filed.
    const skipped = { field: 'skip_confirm', oldValue: null, newValue: null } as const
    writer.send(madeAt, { ...correction, payload: { ...note, ...skipped } })
    return
  }
  const chosen = { field: 'categories' as const, oldValue: [], newValue: [fendle.id] }
  writer.send(madeAt, { ...correction, payload: { ...note, ...chosen } })
}

/**
 * Builds the note's document in memory, so that the tasks are planned from its lines. The ids come
 * from that plan and not from `sampleId`. A task below another one also sends its parent and sort
 * key, and a finished one counts as done since the note was made.
 */
function writeChecklists(writer: Writer, note: MadeNote & { title: string | null }): void {
  const { id: noteId, content, title, madeAt } = note
  const document = new Y.Doc()
  Y.applyUpdate(document, initialNoteState({ title: title ?? '', body: content }))
  const { makes } = planTasksOfNewNote(noteId, document)
  for (const { id, parentId, sortKey, name, state, spot } of makes) {
    const list = parentId && { parentEntityId: parentId, sortKey }
    const stateAt = state === 'done' ? madeAt : null
    writer.send(madeAt, {
      entity: 'entity',
      entityId: id,
      op: 'upsert',
      payload: { name, kind: 'task', state, stateAt, origin: 'person', ...list },
    })
    const anchor = { ...spot.anchor, lineChar: spot.lineChar }
    linkThing(writer, { noteId, thingId: id, madeAt, anchor })
  }
}

/** A task outside of checklists has its own note, which contains only the task's name. */
function writeTask(writer: Writer, task: SampleTask, fendle: Target): void {
  const { task: name, time = null, repeat, doneDaysAgo } = task
  const { clock } = writer
  const leadDays = 1 + Math.floor(chanceOf(name) * 14)
  // The task must be older than its due day and its completion. With a chance of 0.5 the lead is 8
  // days, so a task that was due 3 days ago and is still open was made 3 + 0 + 8 = 11 days ago. A
  // future due day adds nothing.
  const madeAt = clock.ago(Math.max(0, -(task.day ?? 0)) + (doneDaysAgo ?? 0) + leadDays, name)
  // Day 0 is today, so only undefined may count as having no due day.
  const dueOn = task.day === undefined ? null : clock.day(task.day)
  const checked = checkTaskDay({ dueOn, dueTime: time })
  if (!checked.ok) throw new Error(checked.message)

  const note = { id: sampleNoteId(name), content: name, madeAt }
  writer.send(madeAt, {
    entity: 'item',
    entityId: note.id,
    op: 'upsert',
    payload: { content: name, source: 'text' },
  })
  fileNote(writer, note, fendle)
  // The old fields are spread after the checked day and win where names overlap. `dueBasis` is
  // taken out first, so that it can't replace the one of the checked day.
  const { dueBasis: _, ...oldFields } = oldFieldsFromDay(checked.day, clock.zone)
  const thingId = sampleId<ThingId>(`task ${name}`)
  writer.send(madeAt, {
    entity: 'entity',
    entityId: thingId,
    op: 'upsert',
    payload: {
      name,
      kind: 'task',
      state: doneDaysAgo === undefined ? 'open' : 'done',
      stateAt: doneDaysAgo === undefined ? null : clock.ago(doneDaysAgo, `${name}, done`),
      origin: 'person',
      ...checked.day,
      ...oldFields,
      ...(repeat && { recurrence: repeat }),
    },
  })
  linkThing(writer, { noteId: note.id, thingId, madeAt, anchor: anchorize(name, 0, name.length) })
}

function writeEvent(writer: Writer, event: SampleEvent, fendle: Target): void {
  const { event: name, day = 0, repeat, venue, place, state, tickets, link, guests } = event
  const { clock } = writer
  const id = sampleEventId(name)
  // An event 10 days ago with a chance of 0.5 was added 10 + 1 + 10 = 21 days ago. The default of
  // 0 for `day` serves such ages only; `sampleEventTimes` reads the day itself and leaves an
  // undated event without times.
  const madeAt = clock.ago(Math.max(0, -day) + 1 + Math.floor(chanceOf(name) * 20), name)
  const attributes = {
    ...(venue && { venueName: venue }),
    ...(tickets && { ticketRef: tickets.replace('{site}', writer.site) }),
    ...(link && { link: link.replace('{site}', writer.site) }),
    ...(guests && { attendees: guests }),
  }
  // The id is computed without a twin, so the venue must be a place with exactly this name and no
  // twin.
  const venueEntityId = place ? sampleThingId({ kind: 'place', name: place }) : null
  const times = sampleEventTimes(event, clock)
  const payload = { name, kind: 'event', ...times, attributes, venueEntityId } as const
  writer.send(madeAt, {
    entity: 'entity',
    entityId: id,
    op: 'upsert',
    payload: {
      ...payload,
      ...(repeat && { repeatRule: repeat }),
      ...(state && { state, stateAt: clock.ago(-day, name) }),
    },
  })
  fileThing(writer, id, { fendle, madeAt })
}

export function sampleEventTimes(event: SampleEvent, clock: SampleClock): EventTimes {
  const { event: name, day, from, to, days = 1 } = event
  if (day === undefined) return { startsAt: null, endsAt: null, allDay: false, timezone: null }
  // An event from 22:00 to 01:00 ends on the next day. The times are compared as text, which needs
  // two digits for the hour.
  const endDay = from && to && to < from ? day + 1 : day
  // Without a start time the event takes whole days, and the last day is included: 3 days from day
  // 5 end on day 7.
  const when: EventWhen = from
    ? { startsAt: clock.moment(day, from), endsAt: to && clock.moment(endDay, to) }
    : { allDay: true, day: clock.day(day), lastDay: clock.day(day + days - 1) }
  const times = eventTimesOf(when, clock.zone)
  if (!times) throw new Error(`The event “${name}” has no valid time.`)
  return times
}

type Filed = { fendle: Target; madeAt: string }

function writeThing(writer: Writer, thing: SampleThing, filed: Filed): ThingId {
  const { kind, name, state, attributes, lat, lng, formattedAddress } = thing
  const { daysAgo, stateDaysAgo, detailsReadDaysAgo, picture, icon } = thing
  const { clock, site } = writer
  const id = sampleThingId(thing)
  // The thing's own age goes before the time of the note or fendle entry that brought it here.
  // `stateAt` falls back to this time in turn.
  const madeAt = daysAgo === undefined ? filed.madeAt : clock.ago(daysAgo, name)
  const stateAt = stateDaysAgo === undefined ? madeAt : clock.ago(stateDaysAgo, name)
  const readAt = detailsReadDaysAgo === undefined ? null : clock.ago(detailsReadDaysAgo, name)
  // Going through JSON replaces the markers at any depth of the attributes. "{read}" becomes the
  // time when the details were read, or the creation time if none is given.
  const written = JSON.stringify(attributes ?? {}).replaceAll('{site}', site)
  const details: Record<string, unknown> = {
    ...JSON.parse(written.replaceAll('{read}', readAt ?? madeAt)),
    ...(picture && pictureDetails(kind, `${writer.pictures}/${samplePictureId(picture)}`)),
    ...(icon && { iconUrl: `${writer.pictures}/${samplePictureId(icon)}` }),
  }
  const mark = { source: 'source_page', fetchedAt: readAt }
  // The details are marked as coming from the source page only if the thing says when they were
  // read. Otherwise `attributeMeta` is empty.
  const marks = readAt ? Object.keys(details).map((detail) => [detail, mark]) : []
  writer.send(madeAt, {
    entity: 'entity',
    entityId: id,
    op: 'upsert',
    payload: {
      kind,
      name,
      state,
      lat,
      lng,
      formattedAddress,
      stateAt: state ? stateAt : null,
      attributes: details,
      attributeMeta: Object.fromEntries(marks),
    },
  })
  fileThing(writer, id, { ...filed, madeAt })
  return id
}

function pictureDetails(kind: SampleThing['kind'], url: string): Record<string, unknown> {
  if (kind === 'book') return { coverUrl: url }
  if (kind === 'movie_tv') return { posterUrl: url }
  return kind === 'website' ? { imageUrl: url, imageWidth: 960 } : { imageUrl: url }
}

function fileThing(writer: Writer, id: ThingId, { fendle, madeAt }: Filed): void {
  const payload = { categoryId: fendle.id, assignedBy: 'user' } as const
  writer.send(madeAt, { entity: 'entity_category', entityId: id, op: 'upsert', payload })
}

type Link = { noteId: NoteId; thingId: ThingId; madeAt: string; anchor?: object | null }

/**
 * The anchor's fields lie next to `entityId` in the payload. A null or missing anchor adds
 * nothing, and the link then has no position in the text.
 */
function linkThing(writer: Writer, { noteId, thingId, madeAt, anchor }: Link): void {
  const payload = { entityId: thingId, ...anchor }
  writer.send(madeAt, { entity: 'item_entity', entityId: noteId, op: 'upsert', payload })
}
