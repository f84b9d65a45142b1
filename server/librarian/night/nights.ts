import { dayMinute, dayMinuteAt, instantOfDayMinute } from '@fendles/core/dates/dayMinutes'
import { type AccountId, idFrom } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { RUN_KINDS } from '@fendles/core/wire/agentRuns'
import { readSettings } from '../../people/personSettings'
import { accountRows } from '../../storage/accountRows'
import { openRuns } from '../runs/agentRuns'
import type { NightContext } from './night'
import { hasChangedSincePass, startPass } from './pass'

/** Three in the morning, by the person's clock. */
const NIGHT_MINUTE = 3 * 60

type Planned = Pick<NightContext, 'db' | 'jobs'>

export function nextNight(now: number, zone: string): number {
  const { day } = dayMinuteAt(now, zone)
  const tonight = instantOfDayMinute({ day, minute: NIGHT_MINUTE }, zone)
  if (tonight > now) return tonight
  return instantOfDayMinute({ ...dayMinute(day, 24 * 60), minute: NIGHT_MINUTE }, zone)
}

function untilNight({ db }: Planned, account: AccountId): number {
  const now = Date.now()
  return nextNight(now, readSettings(db, account).timezone ?? 'UTC') - now
}

/** Waits for the next night of a person, as when their clock has changed. */
export function planNight(context: Planned, account: AccountId): void {
  const job = { kind: 'wait_for_night', account, subject: account } as const
  context.jobs.add(job, untilNight(context, account))
}

/** For everybody. A night that the server missed has waited since, and is made up once. */
export function planNights(context: Planned): void {
  for (const { user_id } of context.db.prepare(Sql`SELECT user_id FROM people`).all()) {
    const account = idFrom<AccountId>(String(user_id))
    const job = { kind: 'wait_for_night', account, subject: account } as const
    context.jobs.addNew(job, untilNight(context, account))
  }
}

/** Goes through the library, if the person lets it and there may be something to do. */
export function beginNight(context: NightContext, account: AccountId): void {
  planNight(context, account)
  const { thirdPartyAiConsent, librarianEnabled } = readSettings(context.db, account)
  if (thirdPartyAiConsent !== 'allowed' || !librarianEnabled) return
  const isAtWork = openRuns(accountRows(context.db, account), RUN_KINDS.pass).length > 0
  if (!isAtWork && hasChangedSincePass(context, account)) startPass(context, account, 'night')
}
