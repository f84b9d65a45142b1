import type { PlaceOnFendle } from '@fendles/client/reads/fendles/fendlePage'
import type { RecentNote } from '@fendles/client/reads/notes/recentNotes'
import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import type { FendleContent } from './bodyItems'

const TIME = '2026-12-01T10:00:00.000000Z'

export function testNote(id: string): RecentNote {
  return {
    id: idFrom(id),
    title: id,
    content: '',
    sourceUrl: null,
    enrichment: null,
    recordedMs: null,
    createdAt: TIME,
    editedAt: TIME,
    isGuess: 0,
    fendleName: null,
    fendleColor: null,
    kinds: null,
    openTasks: 0,
    covers: null,
  }
}

export function testPlace(id: string, fendleIds: FendleId[] = []): PlaceOnFendle {
  return {
    id: idFrom(id),
    name: id,
    address: null,
    notes: 1,
    createdAt: TIME,
    updatedAt: TIME,
    fendleIds: JSON.stringify(fendleIds),
    total: 1,
  }
}

export function testContent(content: Partial<FendleContent>): FendleContent {
  const { notes = [], openTasks = [], doneTasks = [], places = [] } = content
  return {
    notes,
    noteCount: notes.length,
    othersNoteCount: 0,
    openTasks,
    openTaskCount: openTasks.length,
    doneTasks,
    places,
    placeCount: places.length,
    hasOwnTaskOrder: false,
    checklists: new Map(),
    now: new Date('2026-12-09T12:00:00Z'),
    zone: 'UTC',
    ...content,
  }
}
