import { createSimulatedCalendar } from '@fendles/client/phone-calendar/simulatedCalendar'
import { expect, test } from 'vitest'
import { SEED_BUSY_TITLE, SEED_HOME, SEED_WORK, SEEDED } from './seedPlan'
import { createSeeds, type Log } from './seeds'
import { simulatedOwner } from './simulatedOwner'

const NOW = Date.parse('2026-03-27T12:00:00Z') // The clocks change two days later.
const zone = () => 'Europe/Berlin'

function openPhone() {
  const { port: calendar, calendarApp } = createSimulatedCalendar({ now: () => NOW, zone })
  calendarApp.setPermission('allowed')
  const seeds = createSeeds({ calendar, owner: simulatedOwner(calendarApp), now: () => NOW, zone })
  const linesOf = async (run: (log: Log) => Promise<void>) => {
    const lines: string[] = []
    await run((line) => lines.push(line))
    return lines
  }
  const titles = () => calendarApp.getSnapshot().calendars.map(({ title }) => title)
  return { seeds, calendarApp, linesOf, titles }
}

test('adds the seed calendars only once, and removes no other calendar', async () => {
  const { seeds, calendarApp, linesOf, titles } = openPhone()
  calendarApp.addCalendar({ title: 'My own' })
  expect(await linesOf(seeds.removeSeeded)).toEqual(['Nothing seeded to remove.'])
  const firstRun = await linesOf(seeds.seedEverything)
  expect(firstRun.slice(0, 2)).toEqual([`${SEED_HOME}: made`, `${SEED_HOME}: 5 events`])
  const count = calendarApp.events().length
  const secondRun = await linesOf(seeds.seedEverything)
  expect(secondRun).toContain(`${SEED_WORK}: already there`)
  expect(calendarApp.events()).toHaveLength(count)
  expect(await seeds.status()).toContain('My own · can edit · caldav · 0 events')
  await linesOf(seeds.removeSeeded)
  expect(titles()).toEqual(['My own'])
  expect(calendarApp.events()).toEqual([])
})

test('adds and renames 3,000 events, and restores their names', async () => {
  const { seeds, calendarApp, linesOf } = openPhone()
  let calls = 0
  calendarApp.subscribe(() => calls++)
  const lines = await linesOf((log) => seeds.seedBusy(log))
  expect(lines).toHaveLength(32)
  expect(lines.slice(-2)).toEqual([
    `  ${SEED_BUSY_TITLE}: 3000 of 3000`,
    `${SEED_BUSY_TITLE}: 3000 events in 0 s. Done.`,
  ])
  // Listeners must be called for groups of events, because storing and drawing each change separately would be slow.
  expect(calls).toBeLessThan(40)
  const before = calendarApp.events()
  expect(await linesOf(seeds.renameBusy)).toContain('Renamed 3000 events on the phone.')
  expect(calendarApp.events()[0]?.title).toBe('Appointment 1 (phone)')
  await linesOf(seeds.renameBusy)
  expect(calendarApp.events().map(({ title }) => title)).toEqual(before.map(({ title }) => title))
})

test('renames, moves and deletes the event “Seed dinner”, but only in the home calendar', async () => {
  const { seeds, calendarApp, linesOf } = openPhone()
  expect(await seeds.changeDinner('rename')).toBe('Seed the calendars first.')
  await linesOf(seeds.seedEverything)
  const dinner = () => calendarApp.events().find(({ title }) => title.startsWith(SEEDED.dinner))
  await seeds.changeDinner('rename')
  await seeds.changeDinner('move')
  expect(dinner()).toMatchObject({
    title: 'Seed dinner (renamed on the phone)',
    when: { startsAt: '2026-03-31T17:00:00.000Z' },
  })
  expect(await seeds.moveToCalendar(SEEDED.dinner, SEED_WORK)).toBe(
    `Moved "Seed dinner (renamed on the phone)" from ${SEED_HOME} to ${SEED_WORK} on the phone.`,
  )
  expect(await seeds.changeDinner('delete')).toBe('No "Seed dinner" event is left.')
  await seeds.moveToCalendar(SEEDED.dinner, SEED_HOME)
  await seeds.changeDinner('delete')
  expect(dinner()).toBeUndefined()
})

test('says that this build has no calendar', async () => {
  const seeds = createSeeds({ calendar: null, owner: null, now: () => NOW, zone })
  expect(await seeds.askForAccess()).toBe('restricted')
  await expect(seeds.status()).rejects.toThrow('This build has no calendar module.')
})
