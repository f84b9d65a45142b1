import type { ThingId } from '@fendles/core/ids/recordId'
import { UNDO_WINDOW_MS } from '@fendles/core/limits/limits'
import { Sql } from '@fendles/core/schema/sql'
import { defaultConnectionSettings } from '@fendles/core/wire/calendarConnection'
import { expect, test } from 'vitest'
import type { LibraryDatabase } from '../database/port'
import { openTestLibrary, TEST_USER } from '../database/testLibrary'
import { createEvent } from '../writes/events/createEvent'
import { deleteEvent, settleDeleteChoices } from '../writes/events/deleteEvent'
import { connectPhoneCalendar } from '../writes/events/phoneCalendar'
import { updateEvent } from '../writes/events/updateEvent'
import { runWrite } from '../writes/runWrite'
import type { WritableLibrary } from '../writes/writableLibrary'
import type { PhoneCalendar, PhoneEvent } from './phoneCalendarPort'
import { externalIdOf, splitExternalId } from './phoneFields'
import { readPhoneCalendar } from './readPhoneCalendar'
import { createSimulatedCalendar } from './simulatedCalendar'

const MINUTE_MS = 60_000
const HOUR_MS = 3_600_000
const ZONES = ['Europe/Lisbon', 'Asia/Tokyo', 'America/New_York']

function createChance(seed: number) {
  let state = seed + 1
  const next = () => {
    state = (state * 48271) % 2147483647
    return state / 2147483647
  }
  return {
    below: (n: number) => Math.floor(next() * n),
    of: <Item>(list: readonly Item[]): Item | undefined => list[Math.floor(next() * list.length)],
  }
}

class KilledError extends Error {}

/**
 * Simulates that the app is killed during call number `steps` to the phone or the library. With `lastTakesEffect`, that
 * call is still carried out. With `fromChange`, counting starts at the first change to the phone's calendar, because a
 * kill can do the most harm from then on.
 */
function createKillSwitch({ steps, fromChange, lastTakesEffect }: KillPoint) {
  let left = steps
  let isCounting = !fromChange
  return async <Result>(work: () => Promise<Result>, isChange = false): Promise<Result> => {
    isCounting ||= isChange
    if (isCounting) left--
    if (left > 0) return work()
    if (left === 0 && lastTakesEffect) await work()
    throw new KilledError('The app is gone.')
  }
}

type KillPoint = { steps: number; fromChange: boolean; lastTakesEffect: boolean }

type RunUntilKilled = ReturnType<typeof createKillSwitch>

function killablePhone(phone: PhoneCalendar, runUntilKilled: RunUntilKilled): PhoneCalendar {
  const calls = Object.entries(phone).map(([name, call]) => [
    name,
    (...args: unknown[]) =>
      runUntilKilled(() => Reflect.apply(call, phone, args), /^(create|update|delete)/.test(name)),
  ])
  return Object.fromEntries(calls)
}

function killableLibrary(
  { write, ...library }: WritableLibrary,
  runUntilKilled: RunUntilKilled,
): WritableLibrary {
  const db: LibraryDatabase = {
    ...library.db,
    writeTransaction: (work) => runUntilKilled(() => library.db.writeTransaction(work)),
  }
  return {
    ...library,
    db,
    write: (change, ...args) => runUntilKilled(() => write(change, ...args)),
  }
}

/** CI always tests the same few seeds. `FENDLES_CALENDAR_ROUNDS=200` looks for rarer failures. */
const ROUNDS = Number(process.env.FENDLES_CALENDAR_ROUNDS ?? 8)
const seeds = Array.from({ length: ROUNDS }, (_, seed) => seed)

test.each(seeds)(
  'the phone’s calendar and the library agree in the end, whenever the app is killed (seed %i)',
  async (seed) => {
    const chance = createChance(seed)
    const db = await openTestLibrary()
    let now = Date.parse('2026-03-25T08:00:00Z')
    let zone = ZONES[0] as string
    let tags = 0
    /** The tags of existing events. The tag of a series is listed once for each occurrence. */
    const alive: string[] = []
    /** Returns a unique location for a new event. Nothing changes it later, so it identifies the event. */
    const newTag = (count = 1) => {
      const tag = `tag ${tags++}`
      for (let added = 0; added < count; added++) alive.push(tag)
      return tag
    }
    const forget = (tag: string | null) => alive.splice(alive.indexOf(tag ?? ''), 1)
    const library: WritableLibrary = {
      phase: 'ready',
      db,
      write: (change, ...args) =>
        runWrite(db, change, args, {
          userId: TEST_USER,
          now: () => new Date(now).toISOString().replace('Z', '000Z'),
        }),
    }
    const { port, calendarApp } = createSimulatedCalendar({
      now: () => now,
      zone: () => zone,
    })
    calendarApp.setPermission('allowed')
    const calendars = [
      calendarApp.addCalendar({ title: 'Home' }),
      calendarApp.addCalendar({ title: 'Work' }),
      calendarApp.addCalendar({ title: 'Office', sourceName: 'Exchange' }),
    ]
    await library.write(connectPhoneCalendar, {
      installId: 'phone',
      label: null,
      settingsFrom: defaultConnectionSettings,
    })

    async function read(steps = Number.POSITIVE_INFINITY, fromChange = false): Promise<boolean> {
      const runUntilKilled = createKillSwitch({
        steps,
        fromChange,
        lastTakesEffect: chance.below(2) === 0,
      })
      try {
        await readPhoneCalendar(
          {
            library: killableLibrary(library, runUntilKilled),
            phone: killablePhone(port, runUntilKilled),
            now: () => now,
            zone: () => zone,
            pause: async () => {},
            mayRead: async () => true,
          },
          [],
        )
        return true
      } catch (error) {
        if (error instanceof KilledError) return false
        throw error
      }
    }

    const someTime = () => {
      const start = now + (chance.below(60 * 24) - 12 * 24) * HOUR_MS
      const startsAt = new Date(start - (start % MINUTE_MS)).toISOString()
      return { startsAt, endsAt: new Date(Date.parse(startsAt) + HOUR_MS).toISOString() }
    }
    const libraryEvents = () =>
      db.getAll<{
        id: ThingId
        tag: string
        name: string
        startsAt: string
        allDay: number
        externalId: string
      }>(
        Sql`SELECT event.id, attributes ->> 'venueName' AS tag, name, starts_at AS startsAt,
        all_day AS allDay, external_id AS externalId
      FROM entities event JOIN synced_records link ON link.local_id = event.id
      WHERE event.deleted_at IS NULL AND link.deleted_at IS NULL ORDER BY event.id`,
      )
    const randomTitle = () => `Event ${chance.below(5)}`
    /** The phone's events at the last complete reading. */
    let settled: PhoneEvent[] = []
    /**
     * Leaves out events that have a new id since: those that were moved to another account, and single occurrences that
     * were changed. If they were changed once more, the app would take them for new events.
     */
    const settledEvents = () => {
      const ids = new Set(calendarApp.events().map(externalIdOf))
      return settled.filter((event) => ids.has(externalIdOf(event)))
    }
    /** Phone events with the app's mark. The app recognizes them even if it was killed right after creating them. */
    const markedEvents = () => calendarApp.events().filter(({ mark }) => mark !== null)

    const actions: Record<string, () => unknown> = {
      addOnPhone: () =>
        calendarApp.addEvent({
          calendarId: chance.of(calendars) ?? '',
          title: randomTitle(),
          location: newTag(),
          when:
            chance.below(4) === 0
              ? { allDay: true, day: someTime().startsAt.slice(0, 10) }
              : someTime(),
        }),
      addSeriesOnPhone: () =>
        calendarApp.addEvent({
          calendarId: chance.of(calendars) ?? '',
          title: randomTitle(),
          location: newTag(3),
          when: someTime(),
          repeat: { everyDays: 2, count: 3 },
        }),
      changeOnPhone() {
        const event = chance.of([...settledEvents(), ...markedEvents()])
        if (event)
          calendarApp.changeEvent(
            event,
            chance.below(2) ? { title: randomTitle() } : { when: someTime() },
          )
      },
      moveOnPhone() {
        const event = chance.of(settledEvents())
        if (event) calendarApp.moveToCalendar(event.id, chance.of(calendars) ?? '')
      },
      removeOnPhone() {
        const event = chance.of(settledEvents())
        if (!event || chance.below(3) > 0) return
        calendarApp.removeEvent(event)
        forget(event.location)
      },
      addInLibrary: () =>
        library.write(createEvent, {
          name: randomTitle(),
          location: newTag(),
          times: { ...someTime(), allDay: false, timezone: null },
          calendarId: calendars[0],
        }),
      async changeInLibrary() {
        const all = await libraryEvents()
        // People often correct what they have just written.
        const event = chance.below(3) ? all.at(-1) : chance.of(all)
        if (!event) return
        const times = { ...someTime(), allDay: false, timezone: null }
        const changes = chance.below(2) ? { name: randomTitle() } : { times }
        await library.write(updateEvent, { eventId: event.id, changes })
      },
      async removeInLibrary() {
        const event = chance.of(await libraryEvents())
        if (!event || chance.below(3) > 0) return
        const { id } = splitExternalId(event.externalId)
        const isGoneOnPhone =
          !event.externalId.startsWith('pending') &&
          !calendarApp.events().some((one) => externalIdOf(one) === event.externalId)
        // The event has moved to another account, or is an occurrence that was changed on its own. It has a new id there.
        // If it was also changed, the app may take it for a new event and not delete it, so this case is skipped.
        const hasNewId = ({ id: phoneId, location }: PhoneEvent) =>
          location === event.tag && phoneId !== id
        if (isGoneOnPhone && calendarApp.events().some(hasNewId)) return
        await library.write(deleteEvent, { eventId: event.id, choice: 'delete_there' })
        now += UNDO_WINDOW_MS
        await library.write(settleDeleteChoices)
        if (!isGoneOnPhone) forget(event.tag)
        // The occurrences of a series share a tag, so this leaves out all of them until the next
        // reading.
        settled = settled.filter(({ location }) => location !== event.tag)
      },
      changeClock() {
        now += (chance.below(5) - 2) * HOUR_MS
      },
      travel() {
        zone = chance.of(ZONES) ?? zone
      },
      killed: () => read(chance.below(30) + 1),
      killedWhileSending: () => read(chance.below(4) + 1, true),
      killedWhileSendingMore: () => read(chance.below(8) + 1, true),
      async read() {
        if (await read()) settled = calendarApp.events()
      },
    }

    await read()
    for (let step = 0; step < 80; step++) {
      now += chance.below(5) * MINUTE_MS
      await chance.of(Object.values(actions))?.()
    }
    for (let end = 0; end < 4; end++) {
      now += 11 * MINUTE_MS
      await read()
    }

    const inOrder = (events: unknown[][]) => events.map((event) => JSON.stringify(event)).sort()
    const inLibrary = (await libraryEvents()).map(({ tag, name, startsAt, allDay }) => [
      tag,
      name,
      allDay ? 'whole day' : Date.parse(startsAt),
    ])
    const onPhone = calendarApp
      .events()
      .map(({ location, title, when }) => [
        location,
        title,
        when.allDay ? 'whole day' : Date.parse(when.startsAt),
      ])
    expect(inOrder(inLibrary)).toEqual(inOrder(onPhone))
    expect(inLibrary.map(([tag]) => tag).sort()).toEqual(alive.sort())
    await db.close()
  },
)
