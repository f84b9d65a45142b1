import { isoNow } from '@fendles/core/dates/rowTime'
import { DAY_MS } from '@fendles/core/dates/zones'
import { type AccountId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { parseWebAddress, sameAddress } from '@fendles/core/links/webAddress'
import { Sql } from '@fendles/core/schema/sql'
import type { Ai } from '../ai/ai'
import type { ForPerson } from '../ai/openProvider'
import type { PagePictures } from '../files/pagePictures'
import type { Filing } from '../filing/filing'
import type { Job, Jobs } from '../jobs/jobs'
import type { LinkReader } from '../links/linkReader'
import type { LinkFailure, ReadPage } from '../links/linkReading'
import { refreshNote } from '../notes/changeNoteText'
import { isAiAllowed, readSettings } from '../people/personSettings'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { type Database, transaction } from '../storage/database'
import { source_words } from '../storage/serverTables'
import type { WakeUps } from '../sync/wakeUps'
import { hasOwnThing, markUnavailable, saveOwnThing, unlinkOwnThing } from '../things/ownThing'
import { storeThingPictures } from '../things/storeThingPictures'
import { thingOnPage } from '../things/thingOnPage'
import { findKeyPoints } from './keyPoints'
import { linkOfNote } from './linkOfNote'
import { nameLink } from './nameLink'
import {
  dropSource,
  isGone,
  pageAsRead,
  sourceOf,
  sourceText,
  writeFailure,
  writePage,
  writeReading,
  writeRereadFailure,
} from './sourceRows'

type Parts = {
  db: Database
  ai: ForPerson<Ai> | null
  filing: Filing
  jobs: Jobs
  wakeUps: WakeUps
  links: LinkReader
  pagePictures: PagePictures
}

type NoteJob = Pick<Job, 'account' | 'subject'>

/** When a note is opened, its page is read again if the last attempt was longer ago than this. */
const LOOK_AGAIN_MS = 14 * DAY_MS

const LOCKED: LinkFailure = {
  ok: false,
  failure: 'login_required',
  kind: 'website',
  reason: 'blocked',
}

/**
 * When a person turns on AI, this many notes are read, newest first, but notes with links before all others. Other links
 * are read when their note is opened.
 */
const MAX_WAITING = 100

export type Sources = ReturnType<typeof createSources>

/**
 * Reads the web pages, videos and posts that notes were made from. If such a page is about a thing, such as a book, that
 * is saved as the note's own thing.
 */
export function createSources(parts: Parts) {
  const { db, ai, filing, jobs, wakeUps, links, pagePictures } = parts
  const waiting = db.prepare(Sql`SELECT id FROM items AS note
    WHERE account = ? AND deleted_at IS NULL AND source <> 'import'
      AND NOT EXISTS (SELECT 1 FROM note_sources AS source
        WHERE source.account = note.account AND source.id = note.id
          AND source.read_status IS NOT 'reading')
    ORDER BY source_url IS NULL, created_at DESC LIMIT ${MAX_WAITING}`)
  const lost = db.prepare(Sql`SELECT id FROM note_sources AS source
    WHERE account = ? AND deleted_at IS NULL AND read_status IN ('read', 'partial')
      AND NOT EXISTS (SELECT 1 FROM source_words AS words
        WHERE words.account = source.account AND words.id = source.id)`)

  /** Marks the note's link as being read and returns it. Null if it shouldn't be read. */
  function startReadingSource(rows: AccountRows, noteId: NoteId): string | null {
    const now = isoNow()
    const note = refreshNote(rows, noteId, now)
    if (!note || note.deleted_at !== null) return null
    const source = sourceOf(rows, noteId)
    // The links of imported notes are only read when the person opens the note or asks for older links to be read,
    // because an import can contain a whole library.
    if (!source && note.source === 'import') return null
    const link = linkOfNote(note)
    const isAllowed = isAiAllowed(db, rows.account)
    // Drop a reading that can't be finished because AI is off. Otherwise, devices would show it forever.
    const isOver = link === null || (source?.read_status === 'reading' && !isAllowed)
    if (source && isOver) dropSource({ rows, now }, noteId)
    if (source && link === null) unlinkOwnThing({ rows, now }, noteId)
    const isRead = source?.read_status !== 'reading' && sameAddress(source?.url, link)
    if (link === null || isRead || !isAllowed) return null
    writeReading({ rows, now }, noteId, link)
    return link
  }

  /** Returns a function that saves the result. */
  async function read(rows: AccountRows, noteId: NoteId, link: string, stopped: AbortSignal) {
    const reading = await links.readLink({ account: rows.account, address: link }, stopped)
    if (!reading.ok) {
      return () => {
        const context = { rows, now: isoNow() }
        writeFailure(context, noteId, reading)
        // Without the page, a map link still says which place it points to.
        saveOwnThing(context, { noteId, link }, null)
      }
    }
    return preparePage(rows, { noteId, link, page: reading.page }, stopped)
  }

  type FoundPage = { noteId: NoteId; link: string; page: ReadPage }

  /** Returns a function that saves the page. */
  async function preparePage(
    rows: AccountRows,
    { noteId, link, page }: FoundPage,
    stopped: AbortSignal,
  ) {
    const { account } = rows
    const address = page.picture?.url
    const picture = address ? await pagePictures.keep({ account, noteId, address }, stopped) : null
    const before = sourceOf(rows, noteId)?.summary
    // If the server has lost the text, the summary is still good. Another one would cost a question to the model.
    const isLost = !rows.find(source_words, noteId)
    const isSame = before && (isLost || sourceText(rows, noteId) === page.text)
    const summary = isSame
      ? JSON.parse(before)
      : await findKeyPoints(ai?.(account) ?? null, page, stopped)
    const thing = await thingOf(rows, { noteId, link, page }, stopped)
    return () => {
      const context = { rows, now: isoNow() }
      writePage(context, noteId, { page, picture, summary })
      saveOwnThing(context, { noteId, link }, thing)
      const isFiledAnew = page.title && nameLink(context, noteId, { link, title: page.title })
      if (isFiledAnew) filing.fileSoon(account)
    }
  }

  async function thingOf(
    { account }: AccountRows,
    { noteId, link, page }: FoundPage,
    stopped: AbortSignal,
  ) {
    const thing = thingOnPage(page, { link, zone: readSettings(db, account).timezone })
    return thing && storeThingPictures(pagePictures, { account, noteId }, thing, stopped)
  }

  /** Returns a function that records that the page couldn't be read again. Everything read earlier is kept. */
  async function prepareRereadFailure(
    rows: AccountRows,
    { noteId, link, failure }: { noteId: NoteId; link: string; failure: LinkFailure },
    stopped: AbortSignal,
  ) {
    const isThingMissing = isGone(failure) && !hasOwnThing(rows, noteId)
    const page = isThingMissing ? pageAsRead(rows, noteId) : null
    const thing = page && (await thingOf(rows, { noteId, link, page }, stopped))
    return () => {
      const context = { rows, now: isoNow() }
      writeRereadFailure(context, noteId, failure)
      if (thing) saveOwnThing(context, { noteId, link }, thing)
      if (isGone(failure)) markUnavailable(context, noteId)
    }
  }

  function readSoon(account: AccountId, noteId: NoteId): void {
    jobs.add({ kind: 'read_note', account, subject: noteId })
  }

  /**
   * Reads pages again whose text and picture the server has lost. Devices can only give back the rest of what was read
   * from them.
   */
  function readLost(account: AccountId): void {
    for (const { id } of lost.all(account)) {
      jobs.addNew({ kind: 'read_again', account, subject: String(id) })
    }
  }

  function currentLink(rows: AccountRows, noteId: NoteId): string | null {
    const note = refreshNote(rows, noteId, isoNow())
    return note?.deleted_at === null ? linkOfNote(note) : null
  }

  return {
    /** Reads the link of a note. Skips a link that was read before, unless `readAgain` was called. */
    async readSource({ account, subject }: Job, stopped: AbortSignal): Promise<void> {
      const noteId = idFrom<NoteId>(subject)
      const rows = accountRows(db, account)
      const link = transaction(db, () => startReadingSource(rows, noteId))
      if (link === null) return
      wakeUps.wake(account)
      const write = await read(rows, noteId, link, stopped)
      transaction(db, () => {
        const source = sourceOf(rows, noteId)
        // The person may have deleted the note or changed its link in the meantime.
        if (source?.url === link && source.read_status === 'reading') write()
      })
      wakeUps.wake(account)
    },

    /** Marks a link as unreadable after reading it has repeatedly crashed the server. */
    giveUp({ account, subject }: Job): void {
      const noteId = idFrom<NoteId>(subject)
      const rows = accountRows(db, account)
      if (sourceOf(rows, noteId)?.read_status !== 'reading') return
      const failure = { failure: 'unreadable', kind: 'website', reason: 'no_signal' } as const
      writeFailure({ rows, now: isoNow() }, noteId, { ok: false, ...failure })
    },

    /** Returns false if the note has no link. */
    readAgain(account: AccountId, noteId: NoteId): boolean {
      const rows = accountRows(db, account)
      const hasLink = transaction(db, () => {
        const link = currentLink(rows, noteId)
        if (link !== null) writeReading({ rows, now: isoNow() }, noteId, link)
        return link !== null
      })
      if (!hasLink) return false
      readSoon(account, noteId)
      wakeUps.wake(account)
      return true
    },

    /** Reads a link for the first time. Devices don't show that it is being read, only the result. */
    async readFirst({ account, subject }: NoteJob, stopped: AbortSignal): Promise<void> {
      const noteId = idFrom<NoteId>(subject)
      const rows = accountRows(db, account)
      const link = transaction(db, () => currentLink(rows, noteId))
      if (link === null || sourceOf(rows, noteId)) return
      const write = await read(rows, noteId, link, stopped)
      transaction(db, () => {
        // The person may have changed the link in the meantime, or opened the note, which also reads the link.
        if (currentLink(rows, noteId) !== link || sourceOf(rows, noteId)) return
        writeReading({ rows, now: isoNow() }, noteId, link)
        write()
      })
      wakeUps.wake(account)
    },

    lookAgainIfDue(account: AccountId, noteId: NoteId): void {
      const lookedAt = sourceOf(accountRows(db, account), noteId)?.updated_at
      const isDue = lookedAt && lookedAt < isoNow(new Date(Date.now() - LOOK_AGAIN_MS))
      if (isDue) jobs.add({ kind: 'read_again', account, subject: noteId })
    },

    /** Reads a page again without showing this on devices. Returns the failure, if any. */
    async lookAgain(
      { account, subject }: NoteJob,
      stopped: AbortSignal,
    ): Promise<LinkFailure | null> {
      const noteId = idFrom<NoteId>(subject)
      const rows = accountRows(db, account)
      const before = sourceOf(rows, noteId)
      if (!before?.url || before.read_status === 'reading') return null
      const { url: link, updated_at: lookedAt } = before
      const answer = await links.readLink({ account, address: link }, stopped)
      const reading = answer.ok && hasLostText(rows, before, answer.page) ? LOCKED : answer
      const write = reading.ok
        ? await preparePage(rows, { noteId, link, page: reading.page }, stopped)
        : await prepareRereadFailure(rows, { noteId, link, failure: reading }, stopped)
      transaction(db, () => {
        // The note may have been deleted, have another link, or have been read again at the person's request.
        if (sourceOf(rows, noteId)?.updated_at === lookedAt) write()
      })
      wakeUps.wake(account)
      return reading.ok ? null : reading
    },

    /** Reads the notes that weren't read while AI was off. Call this when the person turns it on. */
    readWaiting(account: AccountId): void {
      for (const { id } of waiting.all(account)) readSoon(account, idFrom(String(id)))
      readLost(account)
    },

    readLost,
  }
}

/**
 * Whether a page has lost its text since it was last read. Newspapers lock articles after a few days, and other sites
 * show an error message or redirect to their home page.
 */
function hasLostText(
  rows: AccountRows,
  before: NonNullable<ReturnType<typeof sourceOf>>,
  { url, title, text, recipes }: ReadPage,
): boolean {
  // If the server has lost the old text, only the title can show that this is still the same page.
  const isLost = before.read_status !== 'failed' && !rows.find(source_words, before.item_id)
  if (isLost) return title !== before.title
  const oldLength = sourceText(rows, before.item_id)?.length ?? 0
  if (oldLength === 0 || recipes.length > 0) return false
  const isHomePage = (address: string) => parseWebAddress(address)?.pathname === '/'
  return text.length < oldLength / 2 || (isHomePage(url) && !isHomePage(before.url ?? ''))
}
