import { isValidZoneName } from '@fendles/core/dates/zones'
import type { AccountId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { DEFAULT_TASK_REMINDER_SETTINGS } from '@fendles/core/tasks/taskReminderAt'
import type { AiPrefs } from '@fendles/core/wire/aiPrefs'
import { DEFAULT_MUSIC_PROVIDER } from '@fendles/core/wire/musicProvider'
import type { LibrarianAutonomy, Person } from '@fendles/core/wire/person'
import type { Database } from '../storage/database'

export type PersonSettings = Omit<Person, 'sharing' | 'autonomy'> &
  AiPrefs & { autonomy: LibrarianAutonomy; timezone: string | null; locale: string | null }

type PersonSettingsChanges = Partial<Omit<PersonSettings, 'autonomy'>> & {
  autonomy?: Partial<LibrarianAutonomy>
}

const DEFAULTS: PersonSettings = {
  thirdPartyAiConsent: null,
  librarianEnabled: true,
  autonomy: {
    descriptions: 'auto',
    refiles: 'auto',
    merges: 'propose',
    deletes: 'propose',
    newFendles: 'auto',
  },
  ...DEFAULT_TASK_REMINDER_SETTINGS,
  remindPlannedDay: true,
  remindDeadline: true,
  musicProvider: DEFAULT_MUSIC_PROVIDER,
  recipeUnits: null,
  aiSuggestSubcategories: true,
  aiConfirmBeforeFiling: false,
  chatTurnPushEnabled: true,
  timezone: null,
  locale: null,
}

/** Only settings that the person has changed are stored, so that new defaults apply to everybody else. */
export function readSettings(db: Database, userId: AccountId): PersonSettings {
  const row = db.prepare(Sql`SELECT settings FROM people WHERE user_id = ?`).get(userId)
  const changed: PersonSettingsChanges = JSON.parse(String(row?.settings ?? '{}'))
  const { timezone, locale } = changed
  return {
    ...DEFAULTS,
    ...changed,
    autonomy: { ...DEFAULTS.autonomy, ...changed.autonomy },
    // Devices send values from their operating system, which may be unknown to this server.
    timezone: timezone && isValidZoneName(timezone) ? timezone : null,
    locale: locale && isKnownLocale(locale) ? locale : null,
  }
}

function isKnownLocale(locale: string): boolean {
  try {
    return Intl.NumberFormat.supportedLocalesOf(locale).length > 0
  } catch {
    return false
  }
}

/** UTC if the person's time zone isn't known. */
export function zoneOfPerson(db: Database, userId: AccountId): string {
  return readSettings(db, userId).timezone ?? 'UTC'
}

/** Without this permission, new notes aren't filed, and nothing reads their links and files. */
export function isAiAllowed(db: Database, userId: AccountId): boolean {
  return readSettings(db, userId).thirdPartyAiConsent === 'allowed'
}

export function changeSettings(
  db: Database,
  userId: AccountId,
  changes: PersonSettingsChanges,
): PersonSettings {
  db.prepare(Sql`UPDATE people SET settings = json_patch(settings, ?) WHERE user_id = ?`).run(
    JSON.stringify(changes),
    userId,
  )
  return readSettings(db, userId)
}
