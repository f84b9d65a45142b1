import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { type NoteBelongings, noteBelongingsRead } from '@fendles/client/reads/notes/noteDeletion'
import { readFilings } from '@fendles/client/reads/sharing/libraryChanges'
import { readAccessChange } from '@fendles/client/reads/sharing/whoSees'
import type { DeletedNote } from '@fendles/client/writes/notes/deleteNotes'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import { attachmentMime } from '@fendles/core/files/filePaths'
import type { NoteId } from '@fendles/core/ids/recordId'
import { plannedAccessWording } from '@fendles/core/sharing/accessWording'
import { at } from '@fendles/core/values/at'
import { count } from '@fendles/core/wording/count'
import { wordList } from '@fendles/core/wording/wordList'

/**
 * "Its 2 tasks and 1 photo go with it. The fendle stays. Bo will no longer see this note." Undefined if there is nothing
 * to mention.
 */
export async function readDeleteConsequence(
  client: Pick<LibraryClient, 'db' | 'userId'>,
  noteIds: readonly NoteId[],
): Promise<string | undefined> {
  const belongings = at(await readOnce(client.db, noteBelongingsRead(noteIds)), 0)
  const subNoteIds: NoteId[] = JSON.parse(belongings.subNoteIds)
  return deleteConsequenceWording(belongings, {
    noteCount: noteIds.length,
    lostAccess: await readLostAccess(client, noteIds, subNoteIds),
  })
}

/** "Bo will no longer see this note." Null if nobody else sees the notes. */
export async function readLostAccess(
  { db, userId }: Pick<LibraryClient, 'db' | 'userId'>,
  noteIds: readonly NoteId[],
  subNoteIds: readonly NoteId[] = [],
): Promise<string | null> {
  if (userId === null) return null
  // The people who see the notes are those who would gain access if the notes were new.
  const readViewers = async (ids: readonly NoteId[]) => {
    const filings = await readFilings(db, ids)
    const notes = filings.map(({ noteId, on }) => ({ noteId, before: null, after: on }))
    return (await readAccessChange(db, { me: userId, change: { notes } })).gained
  }
  // Private sub-notes don't count, so that a single chosen note is called "this note".
  const areSubNotesShared = (await readViewers(subNoteIds)).length > 0
  const seenIds = areSubNotesShared ? [...noteIds, ...subNoteIds] : noteIds
  return plannedAccessWording({ gained: [], lost: await readViewers(seenIds) }, seenIds.length)
}

export function deleteConsequenceWording(
  belongings: NoteBelongings,
  { noteCount, lostAccess }: { noteCount: number; lostAccess: string | null },
): string | undefined {
  const emptied: { name: string; parentId: string | null }[] = JSON.parse(belongings.emptiedFendles)
  // Nobody needs to be told that the Inbox stays.
  const isLastOnFendle = noteCount === 1 && emptied.some((fendle) => !isInboxFendle(fendle))
  const sentences = [
    belongingsWording(belongings, noteCount),
    isLastOnFendle && 'The fendle stays.',
    belongings.isAnyRefused && 'What couldn’t be sent can’t be restored later.',
    lostAccess,
  ]
  return sentences.filter(Boolean).join(' ') || undefined
}

function belongingsWording(belongings: NoteBelongings, noteCount: number): string | null {
  const { subNoteIds, taskCount, filenames, recordingCount } = belongings
  const files: (string | null)[] = JSON.parse(filenames)
  // Only photos can be without a file name.
  const types = files.map((name) => (name === null ? 'image/jpeg' : attachmentMime(null, name)))
  const photos = types.filter((type) => type.startsWith('image/')).length
  const videos = types.filter((type) => type.startsWith('video/')).length
  const parts = [
    { n: JSON.parse(subNoteIds).length, noun: 'sub-note' },
    { n: taskCount, noun: 'task' },
    { n: photos, noun: 'photo' },
    { n: videos, noun: 'video' },
    { n: files.length - photos - videos, noun: 'file' },
    { n: recordingCount, noun: 'recording' },
  ].filter(({ n }) => n > 0)
  if (parts.length === 0) return null

  const list = wordList(parts.map(({ n, noun }) => count(n, noun)))
  const total = parts.reduce((sum, { n }) => sum + n, 0)
  const [whose, them] = noteCount === 1 ? ['Its', 'it'] : ['Their', 'them']
  return `${whose} ${list} ${total === 1 ? 'goes' : 'go'} with ${them}.`
}

/** " and 2 sub-notes", for the message after notes were deleted. */
export function andSubNotes(deleted: readonly DeletedNote[]): string {
  const subNotes = deleted.reduce((sum, { subNoteCount }) => sum + subNoteCount, 0)
  return subNotes > 0 ? ` and ${count(subNotes, 'sub-note')}` : ''
}
