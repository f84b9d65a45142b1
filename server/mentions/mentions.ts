import { createHash } from 'node:crypto'
import { isoNow } from '@fendles/core/dates/rowTime'
import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import type { notes } from '@fendles/core/schema/notes'
import { named_things } from '@fendles/core/schema/noteTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { cutText } from '@fendles/core/values/cutText'
import type { StoredMedia } from '@fendles/core/wire/storedMedia'
import { type Ai, ProviderUnavailableError } from '../ai/ai'
import type { ForPerson } from '../ai/openProvider'
import type { PagePictures } from '../files/pagePictures'
import type { StoredFiles } from '../files/storedFiles'
import type { Job } from '../jobs/jobs'
import { nextTurn } from '../jobs/nextTurn'
import type { LinkReader } from '../links/linkReader'
import type { ReadPage } from '../links/linkReading'
import { refreshNote } from '../notes/changeNoteText'
import { isAiAllowed, readSettings } from '../people/personSettings'
import { locateNamedPlaces } from '../places/locateNamedPlaces'
import { locateNote } from '../places/locateNote'
import { placeInLink } from '../places/placeInLink'
import type { PlaceService } from '../places/placeService'
import { sourceOf } from '../sources/sourceRows'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { type Database, transaction } from '../storage/database'
import { asked_mentions } from '../storage/serverTables'
import type { WakeUps } from '../sync/wakeUps'
import { saveFoundThing } from '../things/saveFoundThing'
import { storeThingPictures } from '../things/storeThingPictures'
import { mentionOnPage, type PageThing, thingOnPage } from '../things/thingOnPage'
import { askForThings } from './askForThings'
import { linkStatus } from './linkStatus'
import { OF_THING_SQL } from './mention'
import { mentionsInPictures } from './mentionsInPictures'
import { mentionsInText } from './mentionsInText'
import { tasksInText } from './tasksInText'
import { writeFoundTasks } from './writeFoundTasks'
import { writeMentions, writeReadThings } from './writeMentions'

type Parts = {
  db: Database
  ai: ForPerson<Ai> | null
  files: StoredFiles
  links: LinkReader
  pagePictures: PagePictures
  placeService: PlaceService | null
  wakeUps: WakeUps
}

/** The rest of a longer text is ignored, because reading it would hold up other requests. */
const MAX_READ_LENGTH = 200_000

type Note = StoredRow<typeof notes>
type NamedRow = StoredRow<typeof named_things>

export type Mentions = ReturnType<typeof createMentions>

/** Finds what notes mention: links, e-mail addresses and, if there is a model, books, people and other things. */
export function createMentions(parts: Parts) {
  const { db, ai, files, links, pagePictures, placeService, wakeUps } = parts

  function liveNote(rows: AccountRows, noteId: NoteId): Note | null {
    const note = refreshNote(rows, noteId, isoNow())
    if (note?.deleted_at !== null || note.parent_item_id !== null) return null
    return { ...note, content: cutText(note.content, MAX_READ_LENGTH) }
  }

  const tasksOf = ({ user_id, content }: Note) =>
    tasksInText(content, readSettings(db, user_id).locale)

  /** Returns the links whose pages must be read. */
  function findInText(rows: AccountRows, noteId: NoteId): NamedRow[] {
    const note = liveNote(rows, noteId)
    if (!note) return []
    const source = sourceOf(rows, noteId)
    const sourcePages = [note.source_url, source?.url ?? null, source?.open_url ?? null]
    const mentions = [
      ...mentionsInText(note.content, sourcePages),
      ...mentionsInPictures(files.ofNote(rows.account, noteId)),
    ]
    // Pages aren't read for imported notes, because an import can contain a whole library.
    const readsPages = note.source !== 'import'
    writeMentions({ rows, now: isoNow() }, note, { mentions, readsPages })
    if (readsPages) writeFoundTasks({ rows, now: isoNow() }, note, tasksOf(note))
    // Rows for recipes belong to `recipes/unreadRecipe.ts`.
    const waiting = Sql`"item_id" = ? AND "kind" IS NOT 'recipe' AND "status" = 'looking'
      AND "deleted_at" IS NULL`
    return rows.where(named_things, waiting, noteId)
  }

  async function readLink(rows: AccountRows, named: NamedRow, stopped: AbortSignal): Promise<void> {
    const { url = '' } = JSON.parse(named.match ?? '{}')
    const reading = await links.readLink({ account: rows.account, address: url }, stopped)
    const page = reading.ok ? reading.page : null
    const address = page?.picture?.url
    const noteKey = { account: rows.account, noteId: named.item_id }
    const picture = address ? await pagePictures.keep({ ...noteKey, address }, stopped) : null
    const onPage = page && thingOnPage(page, { link: url, zone: null })
    const thing = onPage?.needsOwnNote === false ? onPage : null
    const found = thing && (await storeThingPictures(pagePictures, noteKey, thing, stopped))
    const read = { url, page, picture: picture?.url ?? null, found }
    transaction(db, () => writePage(rows, named, read))
    wakeUps.wake(rows.account)
  }

  type Read = {
    url: string
    page: ReadPage | null
    picture: string | null
    found: Omit<PageThing, 'pictures'> | null
  }

  /** Saves what a link's page says. The link counts as found even if the page can't be read. */
  function writePage(rows: AccountRows, before: NamedRow, read: Read): void {
    const { url, page, picture, found } = read
    // The mention may have been changed or deleted while its page was being read.
    const named = rows.find(named_things, before.id)
    const note = named && liveNote(rows, named.item_id)
    if (!note || named.status !== before.status || named.deleted_at !== null) return
    if (!page && named.status !== 'looking') return
    const now = isoNow()
    const mention = page && mentionOnPage(page)
    const match = JSON.stringify({
      ...JSON.parse(named.match ?? '{}'),
      ...mention?.match,
      thumbnail: picture ? storedPicture(picture) : undefined,
      checkedAt: now,
    })
    const at = JSON.parse(named.at ?? '{}')
    const onPage = found ?? placeInLink(note, url, page?.title ?? null)
    const thing = named.verdict === 'removed' ? null : onPage
    const earlierId = named.entity_id
    rows.update(named_things, named.id, {
      kind: thing?.kind === 'place' ? 'place' : mention?.kind,
      match,
      status: linkStatus({ match, status: 'found' }, JSON.parse(named.rejected_urls ?? '[]')),
      entity_id:
        (thing && saveFoundThing({ rows, now }, note, { ...thing, earlierId, at })) ?? earlierId,
      decided_by: named.decided_by ?? 'finder',
      updated_at: now,
    })
  }

  async function askModel(rows: AccountRows, noteId: NoteId, stopped: AbortSignal): Promise<void> {
    if (!ai) return
    const note = transaction(db, () => liveNote(rows, noteId))
    if (!note || note.content.trim() === '' || note.source === 'import') return
    const text = JSON.stringify([note.title, note.content])
    const textHash = createHash('sha256').update(text).digest('base64')
    if (rows.find(asked_mentions, noteId)?.text_hash === textHash) return
    try {
      const { things, tasks } = await askForThings(ai(rows.account), note, stopped)
      const asking = { account: rows.account, service: placeService }
      const found = await locateNamedPlaces(asking, things, stopped)
      transaction(db, () => {
        const current = liveNote(rows, noteId)
        // The note has changed since. Another job will read the new text.
        if (current?.content !== note.content) return
        writeReadThings({ rows, now: isoNow() }, current, found)
        const byRule = tasksOf(current)
        const others = tasks.filter(
          ({ start, end }) => !byRule.some((task) => task.start < end && start < task.end),
        )
        writeFoundTasks({ rows, now: isoNow() }, current, others)
        rows.save(asked_mentions, { id: noteId, text_hash: textHash })
      })
    } catch (error) {
      stopped.throwIfAborted()
      if (error instanceof ProviderUnavailableError) throw error
      console.error('Could not find the things and tasks that a note mentions.', String(error))
    }
  }

  return {
    async findThings({ account, subject }: Job, stopped: AbortSignal): Promise<void> {
      const noteId = idFrom<NoteId>(subject)
      if (!isAiAllowed(db, account)) return
      const rows = accountRows(db, account)
      const unread = transaction(db, () => findInText(rows, noteId))
      // Let other requests run before `locateNote` reads the whole note again.
      await nextTurn()
      await locateNote(rows, noteId)
      wakeUps.wake(account)
      for (const named of unread) await readLink(rows, named, stopped)
      await askModel(rows, noteId, stopped)
    },

    /** Reads a note's links again, because earlier versions of the server found less on their pages. */
    async readLinksAgain({ account, subject }: Job, stopped: AbortSignal): Promise<void> {
      const rows = accountRows(db, account)
      await locateNote(rows, idFrom(subject))
      wakeUps.wake(account)
      for (const named of rows.where(
        named_things,
        Sql`"item_id" = ? AND ${OF_THING_SQL}`,
        subject,
      )) {
        await readLink(rows, named, stopped)
      }
    },
  }
}

function storedPicture(url: string): StoredMedia {
  return { type: 'image', url, status: 'stored' }
}
