import type {
  RecentlyDeletedNote,
  RecentlyDeletedResponse,
} from '@fendles/core/wire/recentlyDeleted'

type Page = Pick<RecentlyDeletedResponse, 'notes' | 'moreNotes' | 'notesCursor'>

export async function readRecentlyDeleted(
  readPage: (notesBefore?: string) => Promise<Page>,
): Promise<RecentlyDeletedNote[]> {
  const notes = new Map<string, RecentlyDeletedNote>()
  let cursor: string | undefined
  for (;;) {
    const page = await readPage(cursor)
    for (const note of page.notes) if (!notes.has(note.id)) notes.set(note.id, note)
    if (!page.moreNotes) return [...notes.values()]
    const { notesCursor } = page
    if (!notesCursor || notesCursor === cursor) {
      throw new Error('The server has more deleted notes but did not say how to ask for them.')
    }
    cursor = notesCursor
  }
}
