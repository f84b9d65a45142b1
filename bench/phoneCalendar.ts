import { cp, mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { openLibraryFile, TEST_USER } from '../client/database/testLibrary'
import { noteRow } from '../client/database/testRows'
import { fieldsOfPhoneEvent } from '../client/phone-calendar/phoneFields'
import { readPhoneCalendar } from '../client/phone-calendar/readPhoneCalendar'
import {
  createSimulatedCalendar,
  type SimulatedEvent,
} from '../client/phone-calendar/simulatedCalendar'
import { UPLOAD_QUEUES } from '../client/schema/uploadQueue'
import { connectPhoneCalendar, phoneCalendar } from '../client/writes/events/phoneCalendar'
import { addPhoneEvents } from '../client/writes/events/phoneEvents'
import { makeNote } from '../client/writes/notes/makeNote'
import { runWrite } from '../client/writes/runWrite'
import type { WritableLibrary } from '../client/writes/writableLibrary'
import { newId } from '../core/ids/recordId'
import { defaultConnectionSettings } from '../core/wire/calendarConnection'
import { generatedLibrary, LIBRARY_FILE, LIBRARY_NOW } from './generateLibrary'
import { median } from './median'
import { reportRatio } from './reportRatio'
import { timeOf } from './timeOf'

const EVENTS = 3000
const ROUNDS = 5
const ZONE = 'Europe/Berlin'
const HOUR_MS = 3_600_000
const FRAME_MS = 1000 / 60

const folder = await mkdtemp(join(tmpdir(), 'fendles-bench-'))
await cp(await generatedLibrary('full'), folder, { recursive: true })
const db = openLibraryFile(folder, LIBRARY_FILE)
const library: WritableLibrary = {
  phase: 'ready',
  db,
  write: (write, ...args) => runWrite(db, write, args, { userId: TEST_USER }),
}
const phone = createSimulatedCalendar({
  state: {
    permission: 'allowed',
    answer: 'allowed',
    calendars: [
      {
        id: 'home',
        title: 'Home',
        colour: '#1badf8',
        readOnly: false,
        type: 'caldav',
        sourceName: null,
      },
    ],
    events: Array.from({ length: EVENTS }, (_, n) => eventAt(n)),
  },
  now: () => LIBRARY_NOW,
  zone: () => ZONE,
})

const reading: number[] = []
const writing: number[] = []
const waits: number[] = []
const blocks: number[] = []
for (let round = 0; round < ROUNDS; round++) {
  await beginAnew()
  const delays = monitorEventLoopDelay({ resolution: 1 })
  delays.enable()
  reading.push(await timeOf(readWhileSomebodyWrites))
  delays.disable()
  blocks.push(delays.max / 1e6)

  await beginAnew()
  const connectionId = (await phoneCalendar(db))?.id ?? ''
  const newEvents = phone.calendarApp.events().map((event) => ({
    copy: { calendarId: 'home', externalId: event.id, seriesId: null, readOnly: false },
    fields: fieldsOfPhoneEvent(event),
  }))
  writing.push(
    await timeOf(() => library.write(addPhoneEvents, { connectionId, newEvents, zone: ZONE })),
  )
}
reportRatio(`reading ${EVENTS} events for the first time, against adding them in one write`, [
  median(reading),
  median(writing),
])
console.log(`  the longest time without a frame meanwhile: ${Math.max(...blocks).toFixed(0)} ms`)
console.log(
  `  saving a note meanwhile: ${median(waits).toFixed(0)} ms, at most ${Math.max(...waits).toFixed(0)} ms`,
)
await db.close()
await rm(folder, { recursive: true })

function eventAt(n: number): SimulatedEvent {
  const start = LIBRARY_NOW + (n - EVENTS / 2) * 3 * HOUR_MS
  return {
    id: newId(),
    calendarId: 'home',
    title: `Meeting ${n}`,
    when: {
      startsAt: new Date(start).toISOString(),
      endsAt: new Date(start + HOUR_MS).toISOString(),
    },
    location: n % 3 === 0 ? 'Room 1' : null,
    url: null,
    modifiedAt: new Date(LIBRARY_NOW).toISOString(),
    repeat: null,
    zone: ZONE,
    dates: {},
    guests: [],
  }
}

async function readWhileSomebodyWrites(): Promise<void> {
  let isOver = false
  const read = readPhoneCalendar(
    {
      library,
      phone: phone.port,
      now: () => LIBRARY_NOW,
      zone: () => ZONE,
      pause: afterFrame,
      mayRead: async () => true,
    },
    [],
  ).finally(() => {
    isOver = true
  })
  while (!isOver) {
    const note = noteRow({ id: newId(), content: 'A thought.' })
    waits.push(await timeOf(() => library.write(makeNote, note)))
    await new Promise((resolve) => setTimeout(resolve, 100))
  }
  await read
}

/** Waits until shortly after the next frame, as the app does between batches of events. */
function afterFrame(): Promise<void> {
  const toFrame = FRAME_MS - (performance.now() % FRAME_MS)
  return new Promise((resolve) => setTimeout(resolve, toFrame + 8))
}

async function beginAnew(): Promise<void> {
  await db.writeTransaction(async (tx) => {
    await tx.execute(Sql`DELETE FROM entities WHERE id IN (SELECT local_id FROM synced_records)`)
    for (const table of ['synced_records', 'connections', 'client_state', ...UPLOAD_QUEUES]) {
      await tx.execute(Sql`DELETE FROM ${quoteIdent(table)}`)
    }
  })
  await library.write(connectPhoneCalendar, {
    installId: 'phone',
    label: null,
    settingsFrom: defaultConnectionSettings,
  })
}
