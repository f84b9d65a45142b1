import { shiftDay } from '@fendles/core/dates/dayKeys'
import { dayMinuteAt, instantOfDayMinute } from '@fendles/core/dates/dayMinutes'
import { type AccountId, idFrom } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { RUN_KINDS } from '@fendles/core/wire/agentRuns'
import { readSettings, zoneOfPerson } from '../../people/personSettings'
import { accountRows } from '../../storage/accountRows'
import type { LibrarianContext } from '../model/librarianWork'
import { unfinishedRuns } from '../runs/agentRuns'
import { hasChangedSincePass, startPass } from './pass'

/** Three in the morning, in the person's time zone. */
const NIGHT_MINUTE = 3 * 60

type Context = Pick<LibrarianContext, 'db' | 'jobs'>

export function nextNight(now: number, zone: string): number {
  const { day } = dayMinuteAt(now, zone)
  const tonight = instantOfDayMinute({ day, minute: NIGHT_MINUTE }, zone)
  if (tonight > now) return tonight
  return instantOfDayMinute({ day: shiftDay(day, 1), minute: NIGHT_MINUTE }, zone)
}

function untilNight({ db }: Context, account: AccountId): number {
  const now = Date.now()
  return nextNight(now, zoneOfPerson(db, account)) - now
}

/** Schedules the Librarian's next pass through the person's library. */
export function scheduleNight(context: Context, account: AccountId): void {
  const job = { kind: 'wait_for_night', account, subject: account } as const
  context.jobs.add(job, untilNight(context, account))
}

/**
 * Schedules the next pass of everyone who has none yet. A pass that was missed while the server was off is still
 * scheduled, and runs now.
 */
export function scheduleNights(context: Context): void {
  for (const { user_id } of context.db.prepare(Sql`SELECT user_id FROM people`).all()) {
    const account = idFrom<AccountId>(String(user_id))
    const job = { kind: 'wait_for_night', account, subject: account } as const
    context.jobs.addNew(job, untilNight(context, account))
  }
}

export function beginNight(context: LibrarianContext, account: AccountId): void {
  scheduleNight(context, account)
  const { thirdPartyAiConsent, librarianEnabled } = readSettings(context.db, account)
  if (thirdPartyAiConsent !== 'allowed' || !librarianEnabled) return
  const isAtWork = unfinishedRuns(accountRows(context.db, account), RUN_KINDS.pass).length > 0
  if (!isAtWork && hasChangedSincePass(context, account)) startPass(context, account, 'night')
}
