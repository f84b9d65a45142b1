import { connections } from '@fendles/core/schema/calendarTables'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import type { WritableValues } from '@fendles/core/schema/writableFields'
import type { ConnectionSettings } from '@fendles/core/wire/calendarConnection'
import { readLibraryFact, writeLibraryFact } from '../../database/libraryFactTable'
import type { LibraryReader } from '../../database/port'
import {
  PHONE_CALENDAR_PROVIDER,
  type PhoneConnection,
  phoneConnectionOf,
  phoneConnectionRead,
} from '../../reads/events/phoneConnection'
import { readOnce } from '../../reads/makeRead'
import type { WriteContext } from '../runWrite'
import { EventRuleError } from './eventRuleError'
import { CONNECTING_FACT, PHONE_READING_FACTS, REMOVAL_FACT } from './phoneCalendarFacts'

/** If only `lastSyncedAt` has changed, it is sent to other devices at most this often. */
const MIN_READ_TIME_INTERVAL_MS = 900_000

export async function phoneCalendar(tx: LibraryReader): Promise<PhoneConnection | null> {
  return phoneConnectionOf(await readOnce(tx, phoneConnectionRead()))
}

type NewConnection = {
  installId: string
  /** The phone's name. */
  label: string | null
  settingsFrom(earlier: ConnectionSettings | null): ConnectionSettings
}

/**
 * Lets this phone read its calendar into the library. Returns the connection's id, or null if another phone
 * already does: with two, every event would appear twice.
 */
export async function connectPhoneCalendar(
  ctx: WriteContext,
  { installId, label, settingsFrom }: NewConnection,
): Promise<string | null> {
  const earlier = await phoneCalendar(ctx.tx)
  const { status, readerDevice = null } = earlier ?? {}
  if (status !== 'disconnected' && readerDevice !== null && readerDevice !== installId) return null

  const settings = settingsFrom(earlier?.settings ?? null)
  const active = { status: 'active', statusDetail: null } as const
  const reader = { readerDevice: installId, accountLabel: label ?? earlier?.label ?? null }
  const connectionId = earlier?.id ?? ctx.newId()
  let opId: string
  if (earlier) {
    const change = { ...active, ...reader, lastSyncedAt: null, settings }
    opId = await changeConnection(ctx, earlier, change)
  } else {
    const payload = {
      provider: PHONE_CALENDAR_PROVIDER,
      kind: 'device',
      ...active,
      ...reader,
      settings,
    }
    const { provider, kind } = payload
    const row = { ...columnsOf(connections, payload), provider, kind }
    const times = { created_at: ctx.now, updated_at: ctx.now }
    await ctx.insert(connections, { id: connectionId, ...row, ...times })
    const op = { entity: 'connection', entityId: connectionId, op: 'upsert', payload } as const
    opId = (await ctx.queue(op)).opId
  }
  await writeLibraryFact(ctx.tx, CONNECTING_FACT, opId)
  await forget(ctx, [...Object.values(PHONE_READING_FACTS), REMOVAL_FACT])
  return connectionId
}

export async function isConnecting(tx: LibraryReader): Promise<boolean> {
  return (await readLibraryFact(tx, CONNECTING_FACT)) !== null
}

/** A disconnected calendar whose events still have to be removed from the library. `at` is when it was disconnected. */
export type PhoneRemoval = { connectionId: string; at: string }

export async function disconnectPhoneCalendar(
  ctx: WriteContext,
  events: 'keep' | 'remove',
): Promise<void> {
  const calendar = await phoneCalendar(ctx.tx)
  if (!calendar) return
  await changeConnection(ctx, calendar, { status: 'disconnected', statusDetail: null })
  await forget(ctx, [...Object.values(PHONE_READING_FACTS), REMOVAL_FACT])
  if (events === 'keep') return
  const removal: PhoneRemoval = { connectionId: calendar.id, at: ctx.now }
  await writeLibraryFact(ctx.tx, REMOVAL_FACT, JSON.stringify(removal))
}

/** `change` may return null to keep the settings. */
export async function changePhoneCalendar(
  ctx: WriteContext,
  change: (settings: ConnectionSettings) => ConnectionSettings | null,
): Promise<ConnectionSettings | null> {
  const calendar = await phoneCalendar(ctx.tx)
  if (!calendar) return null
  const settings = change(calendar.settings)
  if (settings) await changeConnection(ctx, calendar, { settings })
  return settings ?? calendar.settings
}

export async function setCalendarShown(
  ctx: WriteContext,
  { calendarId, shown }: { calendarId: string; shown: boolean },
): Promise<void> {
  const settings = await changePhoneCalendar(ctx, ({ calendars, alsoSendTo, ...rest }) => {
    const entry = calendars[calendarId]
    if (!entry) throw new EventRuleError('This calendar is no longer available.')
    return {
      ...rest,
      calendars: { ...calendars, [calendarId]: { ...entry, shown } },
      // New events mustn't go to a hidden calendar.
      alsoSendTo: alsoSendTo === calendarId && !shown ? null : alsoSendTo,
    }
  })
  if (!settings) throw new EventRuleError('This calendar is no longer connected.')
}

/**
 * Call this in each write that changes an event's copy in the phone's calendar. If the app closes before the change is
 * sent there, the next start reads the calendar again.
 */
export async function readPhoneCalendarLater({ tx }: WriteContext): Promise<void> {
  await writeLibraryFact(tx, PHONE_READING_FACTS.unsent, 'true')
}

type Reading = {
  status: 'active' | 'error'
  detail: string | null
  /** Null if the reading didn't finish. */
  readAt: string | null
}

/** Tells other devices how a reading of the calendar went, if there is anything new to tell. */
export async function savePhoneReading(
  ctx: WriteContext,
  { status, detail, readAt }: Reading,
): Promise<void> {
  const calendar = await phoneCalendar(ctx.tx)
  if (!calendar || calendar.status === 'disconnected') return
  const { settings, lastSyncedAt } = calendar
  const hasNewStatus = status !== calendar.status || detail !== calendar.statusDetail
  const isFirst = readAt !== null && settings.firstReadAt === null
  const isTimeFresh =
    lastSyncedAt !== null &&
    Date.parse(ctx.now) - Date.parse(lastSyncedAt) < MIN_READ_TIME_INTERVAL_MS
  const isTimeDue = readAt !== null && !isTimeFresh
  if (!hasNewStatus && !isFirst && !isTimeDue) return
  await ctx.bulk(() =>
    changeConnection(ctx, calendar, {
      ...(hasNewStatus && { status, statusDetail: detail }),
      ...(isFirst && { settings: { ...settings, firstReadAt: readAt } }),
      ...(readAt !== null && { lastSyncedAt: readAt }),
    }),
  )
}

type ConnectionChange = Partial<Omit<WritableValues<typeof connections>, 'settings'>> & {
  settings?: ConnectionSettings
}

async function changeConnection(
  ctx: WriteContext,
  calendar: PhoneConnection,
  change: ConnectionChange,
): Promise<string> {
  const row = { ...columnsOf(connections, change), updated_at: ctx.now }
  await ctx.update(connections, calendar.id, row)
  const settings = change.settings && newSettings(calendar.settings, change.settings)
  const payload = { ...change, settings }
  const op = { entity: 'connection', entityId: calendar.id, op: 'upsert', payload } as const
  return (await ctx.queue(op)).opId
}

/** Contains only what changed, because another device may have changed other settings in the meantime. */
function newSettings(from: ConnectionSettings, to: ConnectionSettings) {
  const changed = Object.entries(to).filter(([name, value]) => value !== Reflect.get(from, name))
  const calendars = Object.entries(to.calendars).filter(
    ([id, entry]) => entry !== from.calendars[id],
  )
  return { ...Object.fromEntries(changed), calendars: Object.fromEntries(calendars) }
}

async function forget({ tx }: WriteContext, facts: readonly string[]): Promise<void> {
  for (const fact of facts) await writeLibraryFact(tx, fact, null)
}
