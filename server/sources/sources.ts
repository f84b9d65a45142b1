import type { DatabaseSync } from 'node:sqlite'
import { isoNow } from '@fendles/core/dates/rowTime'
import { type AccountId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { sameAddress } from '@fendles/core/links/webAddress'
import type { Ai } from '../ai/ai'
import type { KeptPictures } from '../files/keptPictures'
import type { Filing } from '../filing/filing'
import type { Job, Jobs } from '../jobs/jobs'
import type { LinkReader } from '../links/linkReader'
import { currentNote } from '../notes/changeNoteText'
import { isAiAllowed } from '../people/personSettings'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import type { WakeUps } from '../sync/wakeUps'
import { findKeyPoints } from './keyPoints'
import { linkOfNote } from './linkOfNote'
import { nameLink } from './nameLink'
import { dropSource, sourceOf, writeFailure, writePage, writeReading } from './sourceRows'

type Parts = {
  db: DatabaseSync
  ai: Ai | null
  filing: Filing
  jobs: Jobs
  wakeUps: WakeUps
  links: LinkReader
  keptPictures: KeptPictures
}

/** The rest is read when somebody opens the notes. */
const MOST_WAITING = 100

export type Sources = ReturnType<typeof createSources>

/** Reads the pages, films and posts that notes were made from. */
export function createSources(parts: Parts) {
  const { db, ai, filing, jobs, wakeUps, links, keptPictures } = parts
  const waiting = db.prepare(`SELECT id FROM items AS note
    WHERE account = ? AND source_url IS NOT NULL AND deleted_at IS NULL AND source <> 'import'
      AND NOT EXISTS (SELECT 1 FROM note_sources AS source
        WHERE source.account = note.account AND source.id = note.id
          AND source.read_status IS NOT 'reading')
    ORDER BY created_at DESC LIMIT ${MOST_WAITING}`)

  /** Says which link is to be read, once devices show that it is. */
  function begin(rows: AccountRows, noteId: NoteId): string | null {
    const now = isoNow()
    const note = currentNote(rows, noteId, now)
    if (!note || note.deleted_at !== null) return null
    const source = sourceOf(rows, noteId)
    // Whole libraries are imported, and their links are read when somebody opens their notes.
    if (!source && note.source === 'import') return null
    const link = linkOfNote(note)
    const isAllowed = isAiAllowed(db, rows.account)
    // Nobody would ever finish a reading that began before the person switched AI off.
    const isOver = link === null || (source?.read_status === 'reading' && !isAllowed)
    if (source && isOver) dropSource({ rows, now }, noteId)
    const isRead = source?.read_status !== 'reading' && sameAddress(source?.url, link)
    if (link === null || isRead || !isAllowed) return null
    writeReading({ rows, now }, noteId, link)
    return link
  }

  async function read(rows: AccountRows, noteId: NoteId, link: string, stopped: AbortSignal) {
    const { account } = rows
    const reading = await links.readLink({ account, address: link }, stopped)
    if (!reading.ok) return () => writeFailure({ rows, now: isoNow() }, noteId, reading)

    const { page } = reading
    const address = page.picture?.url
    const picture = address ? await keptPictures.keep({ account, noteId, address }, stopped) : null
    const summary = await findKeyPoints(ai, page, stopped)
    return () => {
      const context = { rows, now: isoNow() }
      writePage(context, noteId, { page, picture, summary })
      const isFiledAnew = page.title && nameLink(context, noteId, { link, title: page.title })
      if (isFiledAnew) filing.fileSoon(account)
    }
  }

  function readSoon(account: AccountId, noteId: NoteId): void {
    jobs.add({ kind: 'read_note', account, subject: noteId })
  }

  return {
    /** Reads what a note links to, unless that was read before. */
    async readSource({ account, subject }: Job, stopped: AbortSignal): Promise<void> {
      const noteId = idFrom<NoteId>(subject)
      const rows = accountRows(db, account)
      const link = transaction(db, () => begin(rows, noteId))
      if (link === null) return
      wakeUps.wake(account)
      const write = await read(rows, noteId, link, stopped)
      transaction(db, () => {
        const source = sourceOf(rows, noteId)
        // The person may have deleted the note meanwhile, or changed its link.
        if (source?.url === link && source.read_status === 'reading') write()
      })
      wakeUps.wake(account)
    },

    /** For a reading in which the server itself ended. */
    giveUp({ account, subject }: Job): void {
      const noteId = idFrom<NoteId>(subject)
      const rows = accountRows(db, account)
      if (sourceOf(rows, noteId)?.read_status !== 'reading') return
      const failure = { failure: 'unreadable', kind: 'website', reason: 'no_signal' } as const
      writeFailure({ rows, now: isoNow() }, noteId, { ok: false, ...failure })
    },

    /** Reads the source of a note anew, whatever came of it before. False where it has none. */
    readAgain(account: AccountId, noteId: NoteId): boolean {
      const rows = accountRows(db, account)
      const isAsked = transaction(db, () => {
        const note = currentNote(rows, noteId, isoNow())
        const link = note?.deleted_at === null ? linkOfNote(note) : null
        if (link !== null) writeReading({ rows, now: isoNow() }, noteId, link)
        return link !== null
      })
      if (!isAsked) return false
      readSoon(account, noteId)
      wakeUps.wake(account)
      return true
    },

    /** Reads the links of notes that waited for the person's consent. */
    readWaiting(account: AccountId): void {
      for (const { id } of waiting.all(account)) readSoon(account, idFrom(String(id)))
    },
  }
}
