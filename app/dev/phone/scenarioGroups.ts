import { readLibraryFact, writeLibraryFact } from '@fendles/client/database/libraryFactTable'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readReadingFacts } from '@fendles/client/phone-calendar/readingFacts'
import { failureWording } from '@fendles/client/phone-calendar/readingWording'
import { phoneCalendar as connectedCalendar } from '@fendles/client/writes/events/phoneCalendar'
import { READ_UNDOWNLOADED_FACT } from '@fendles/client/writes/events/phoneCalendarFacts'
import { getDeviceTimezone } from '@fendles/core/dates/zones'
import { things } from '@fendles/core/schema/things'
import { clockNow } from '../../base/platform/clock/clock'
import { getInstallId } from '../../base/platform/device-storage/installId'
import { phoneCalendar } from '../../base/platform/phone-calendar/phoneCalendar'
import { phoneCalendarActions } from '../../parts/phone-calendar/phoneCalendarActions'
import { createAlsoOnPhone, moveAnHour, renameInLibrary } from './libraryEvents'
import { phoneOwner } from './phoneOwner'
import { SEED_HOME, SEED_WORK, SEEDED } from './seedPlan'
import { createSeeds, type Log } from './seeds'

export type Scenario = { label: string; run(log: Log): Promise<void> }

const { connect, disconnect, readNow, setDeleteThere } = phoneCalendarActions

const EDIT_AFTER_MS = 400
const MANY = Array.from({ length: 200 }, (_, index) => `One of many ${index + 1}`)

const seeds = createSeeds({
  calendar: phoneCalendar,
  owner: phoneOwner,
  now: clockNow,
  zone: getDeviceTimezone,
})

const loggedScenario = (label: string, work: () => Promise<string | string[]>): Scenario => ({
  label,
  async run(log) {
    for (const line of [await work()].flat()) log(line)
  },
})

const SEEDING: Scenario[] = [
  loggedScenario('Ask for calendar access', seeds.askForAccess),
  { label: 'Add the seed calendars and events', run: seeds.seedEverything },
  { label: 'Add a calendar with 3,000 events', run: (log) => seeds.seedBusy(log) },
  loggedScenario('Show what is on the phone', seeds.status),
  loggedScenario('On the phone: rename the dinner', () => seeds.changeDinner('rename')),
  loggedScenario('On the phone: move the dinner a day', () => seeds.changeDinner('move')),
  loggedScenario('On the phone: delete the dinner', () => seeds.changeDinner('delete')),
  { label: 'Remove the seed', run: seeds.removeSeeded },
]

const connection = (client: LibraryClient): Scenario[] => [
  loggedScenario('Connect Apple Calendar', () => connectAndTell(client)),
  loggedScenario('Read now (Try again)', () => readAndTell(client)),
  { label: 'Disconnect, keep the events', run: () => disconnect('keep') },
  { label: 'Disconnect, remove the events', run: () => disconnect('remove') },
]

/** Steps for testing conflicts, such as renaming an event in Fendles while the phone's calendar is being read. */
const hardCases = (client: LibraryClient): Scenario[] => [
  { label: 'Delete setting: always', run: () => setDeleteThere('always') },
  { label: 'Delete setting: never', run: () => setDeleteThere('never') },
  { label: 'Delete setting: ask', run: () => setDeleteThere('ask') },
  loggedScenario('Rename the standup: this one', () =>
    renameInLibrary(client, SEEDED.standup, 'this'),
  ),
  loggedScenario('Rename the standup: all of them', () =>
    renameInLibrary(client, SEEDED.standup, 'all'),
  ),
  loggedScenario('New Fendles event, also to Seed · Home', () =>
    createAlsoOnPhone(client, SEED_HOME, ['Made in Fendles']),
  ),
  loggedScenario('Dev: let reads run without a first pull', async () => {
    await client.db.writeTransaction((tx) => writeLibraryFact(tx, READ_UNDOWNLOADED_FACT, '1'))
    return 'Readings no longer wait for the first download.'
  }),
  loggedScenario('Phone: move the coffee to Seed · Work', () =>
    seeds.moveToCalendar(SEEDED.coffee, SEED_WORK),
  ),
  loggedScenario('Phone: move the one on one to the other calendar', async () => {
    const isAtWork = await seeds.isIn(SEED_WORK, SEEDED.oneOnOne)
    return seeds.moveToCalendar(SEEDED.oneOnOne, isAtWork ? SEED_HOME : SEED_WORK)
  }),
  { label: 'Phone: rename every busy event', run: seeds.renameBusy },
  loggedScenario('Read, then rename Work-meeting in Fendles 400 ms later', async () => {
    const reading = readNow()
    await new Promise((resolve) => setTimeout(resolve, EDIT_AFTER_MS))
    const [renamed] = await Promise.all([renameInLibrary(client, SEEDED.meeting, 'this'), reading])
    return renamed
  }),
  loggedScenario('Make 200 Fendles events sent to Seed · Home', async () => {
    const made = await createAlsoOnPhone(client, SEED_HOME, MANY)
    return [made, `The phone has ${await seeds.count('One of many')} of them.`]
  }),
  {
    label: 'Read now (not waiting for it)',
    async run() {
      void readNow()
    },
  },
  loggedScenario('Read, then disconnect (keep) as the first event is written', () =>
    disconnectInReading(client),
  ),
  loggedScenario('Standup: move one hour, all of them', () => moveAnHour(client, SEEDED.standup)),
  { label: 'Make a weekly repeat that began last year', run: seeds.seedOldRepeat },
  loggedScenario('Rename the old repeat: all of them', () =>
    renameInLibrary(client, SEEDED.oldRepeat, 'all'),
  ),
]

export function scenarioGroups(client: LibraryClient) {
  return [
    { title: 'Seeds', scenarios: SEEDING },
    { title: 'Connection', scenarios: connection(client) },
    { title: 'Hard cases', scenarios: hardCases(client) },
  ]
}

async function connectAndTell({ db, status }: LibraryClient): Promise<string> {
  const skipsDownloadCheck = (await readLibraryFact(db, READ_UNDOWNLOADED_FACT)) !== null
  // Until the library has been downloaded, it isn't known whether a calendar is connected. A second connection would
  // duplicate all events.
  if (!status.getSnapshot().firstLoadComplete && !skipsDownloadCheck) {
    return 'The library is still downloading. Connect when it is here.'
  }
  const permission = await connect()
  const connection = await connectedCalendar(db)
  const isOtherPhone = connection !== null && connection.readerDevice !== (await getInstallId())
  return isOtherPhone ? 'Another phone reads its calendar here. Disconnect it first.' : permission
}

async function readAndTell({ db }: LibraryClient): Promise<string> {
  const { startedAt } = await readReadingFacts(db)
  await readNow()
  const after = await readReadingFacts(db)
  if (after.startedAt === startedAt)
    return 'Nothing was read: another phone reads, or the server hasn’t agreed yet.'
  return after.failure ? failureWording(after.failure).text : 'Read.'
}

async function disconnectInReading(client: LibraryClient): Promise<string> {
  let disconnecting: Promise<void> | undefined
  const stop = client.db.onChange([things.name], () => {
    disconnecting ??= disconnect('keep')
  })
  await readNow()
  stop()
  await disconnecting
  return 'The reading is over. If it wrote an event, the calendar is disconnected.'
}
