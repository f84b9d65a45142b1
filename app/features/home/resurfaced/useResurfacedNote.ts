import type { Moment } from '@fendles/app/base/dates/useMoment'
import { appLog } from '@fendles/app/base/frame/appLog'
import { writeFact } from '@fendles/app/base/library/libraryFacts'
import { useClient } from '@fendles/app/base/library/useClient'
import { useFreshRead, useRead } from '@fendles/app/base/library/useRead'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { libraryFactRead } from '@fendles/client/reads/libraryFactReads'
import { readOnce } from '@fendles/client/reads/makeRead'
import { noteToResurfaceRead, resurfacedNoteRead } from '@fendles/client/reads/notes/resurfacedNote'
import { shiftDay } from '@fendles/core/dates/dayKeys'
import { DAY_MS, dayKeyInZone } from '@fendles/core/dates/zones'
import { type NoteId, noteIdSchema } from '@fendles/core/ids/recordId'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { useEffect } from 'react'
import { z } from 'zod'
import { whyNow } from './resurfacedWording'

const PICK = 'pref_home_resurface'
const MIN_NOTE_AGE_DAYS = 90
/** A note is relevant if it mentions a task or an event that is at most this many days away. */
const MAX_DAYS_AHEAD = 21
/** A note is also relevant if any note on its fendle has changed within this many days. */
const MAX_INACTIVE_DAYS = 7

const pickSchema = z.object({
  day: z.string(),
  /** Null if no note was suitable. */
  note: z.object({ id: noteIdSchema, reason: z.string() }).nullable(),
  dismissed: z.array(noteIdSchema),
})

type StoredPick = z.infer<typeof pickSchema>

/** An older note that is related to something current. */
export function useResurfacedNote({ now, zone }: Moment) {
  const client = useClient()
  const today = dayKeyInZone(now, zone)
  const { data: pick } = useRead(libraryFactRead(PICK), ([fact]) => parsePick(fact?.value))
  // `pick` may come from the cache. Whether today's note has been chosen yet must not.
  const fresh = useFreshRead(libraryFactRead(PICK))
  const { data: notes } = useRead(pick?.note ? resurfacedNoteRead(pick.note.id) : null)

  const choose = (dismissed: NoteId[]) =>
    chooseNote(client, { today, zone, dismissed, last: pick?.note?.id ?? null }).catch((error) =>
      appLog.warn('home.resurface', { cause: String(error) }),
    )
  const isDue = fresh !== null && parsePick(fresh[0]?.value)?.day !== today
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs once a day, whatever else changes
  useEffect(() => {
    if (isDue) void choose(pick?.dismissed ?? [])
  }, [isDue])

  const [note] = notes
  if (!pick?.note || !note) return null
  const { id, reason } = pick.note
  return { note, reason, today, putAway: () => choose([...pick.dismissed, id]) }
}

type Choice = { today: string; zone: string; dismissed: NoteId[]; last: NoteId | null }

async function chooseNote(
  client: LibraryClient,
  { today, zone, dismissed, last }: Choice,
): Promise<void> {
  const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS)
  const search = {
    madeBefore: daysAgo(MIN_NOTE_AGE_DAYS),
    from: today,
    until: shiftDay(today, MAX_DAYS_AHEAD + 1),
    zone,
    activeSince: daysAgo(MAX_INACTIVE_DAYS),
    except: dismissed,
  }
  const findAfter = async (after: NoteId | null) =>
    (await readOnce(client.db, noteToResurfaceRead({ ...search, after })))[0]
  // Continues after the last choice, because the same note would come back every day otherwise.
  const found = (last && (await findAfter(last))) ?? (await findAfter(null))
  const note = found ? { id: found.id, reason: whyNow(found, { today, zone }) } : null
  await writeFact(
    PICK,
    JSON.stringify({ day: today, note, dismissed } satisfies StoredPick),
    client,
  )
}

function parsePick(text: string | undefined): StoredPick | null {
  return pickSchema.safeParse(parsedJson(text)).data ?? null
}
