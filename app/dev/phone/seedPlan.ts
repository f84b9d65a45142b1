import { shiftDay } from '@fendles/core/dates/dayKeys'
import { instantOfDayMinute } from '@fendles/core/dates/dayMinutes'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import type { EventWhen } from '@fendles/core/events/eventTimes'
import type { SeedEvent } from './phoneOwner'

export const SEED_PREFIX = 'Seed · '
export const SEED_HOME = 'Seed · Home'
export const SEED_WORK = 'Seed · Work'
export const SEED_BUSY_TITLE = 'Seed · Busy'

/** The names by which scenarios find the seeded events. */
export const SEEDED = {
  dinner: 'Seed dinner',
  standup: 'Seed standup',
  coffee: 'Seed coffee',
  oneOnOne: 'Seed one on one',
  meeting: 'Work-meeting',
  oldRepeat: 'Seed old repeat',
}

export type SeedCalendar = { title: string; colour?: string; events: SeedEvent[] }

export function seedPlan(now: number, zone: string): SeedCalendar[] {
  const { at, wholeDays } = timesFrom(now, zone)
  return [
    {
      title: SEED_HOME,
      colour: '#1badf8',
      events: [
        { title: SEEDED.dinner, when: at(3, 19, 120), location: 'Café Nord, Hamburg' },
        { title: SEEDED.coffee, when: at(1, 10) },
        { title: 'Seed weekend by the lake', when: wholeDays(9, 2) },
        { title: 'Seed choir', when: at(2, 18, 90), repeatWeeklyTimes: 30 },
        { title: 'Seed night train', when: at(12, 22, 600) },
      ],
    },
    {
      title: SEED_WORK,
      colour: '#ff9500',
      events: [
        { title: SEEDED.standup, when: at(1, 9, 15), repeatWeeklyTimes: 20 },
        { title: SEEDED.oneOnOne, when: at(4, 14, 30) },
        { title: SEEDED.meeting, when: at(2, 11), url: 'https://meet.example/room' },
        { title: 'Seed conference', when: wholeDays(20, 3), location: 'Lisbon' },
      ],
    },
    { title: `${SEED_PREFIX}Family`, events: [{ title: 'Seed birthday', when: wholeDays(6, 1) }] },
  ]
}

const BUSY_EVENTS = 3000
const BUSY_DAYS = 360

export function busyCalendar(now: number, zone: string): SeedCalendar {
  const { at, wholeDays } = timesFrom(now, zone)
  const events = Array.from({ length: BUSY_EVENTS }, (_, index): SeedEvent => {
    const day = (index % BUSY_DAYS) - 120
    const hour = 8 + (Math.floor(index / BUSY_DAYS) % 11)
    return {
      title: `Appointment ${index + 1}`,
      when: index % 10 === 9 ? wholeDays(day, 1) : at(day, hour, 45),
    }
  })
  return { title: SEED_BUSY_TITLE, colour: '#63da38', events }
}

function timesFrom(now: number, zone: string) {
  const today = dayKeyInZone(now, zone)
  return {
    at(days: number, hour: number, durationMinutes = 60): EventWhen {
      const start = instantOfDayMinute({ day: shiftDay(today, days), minute: hour * 60 }, zone)
      return { startsAt: utcText(start), endsAt: utcText(start + durationMinutes * 60_000) }
    },
    wholeDays(days: number, length: number): EventWhen {
      const day = shiftDay(today, days)
      return { allDay: true, day, lastDay: shiftDay(day, length - 1) }
    },
  }
}

const utcText = (instant: number) => new Date(instant).toISOString()
