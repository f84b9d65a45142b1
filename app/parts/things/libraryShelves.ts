import type { FendleId } from '@fendles/core/ids/recordId'
import type { Kind } from '@fendles/design/kinds'
import { openFileList } from '../../base/frame/navigation/openFileList'
import { openAllNotes, openNotesOfKind } from '../../base/frame/navigation/openNoteList'
import { openTasksTab } from '../../base/frame/navigation/openTask'
import { openThingList } from '../../base/frame/navigation/openThingList'

export type ShelfKind = Exclude<Kind, 'link' | 'person'>

type Shelf = {
  /** What one of it is called beside a number. */
  noun: string
  /** Goes to its list, which is narrowed to a fendle if one is given. */
  open(fendleId?: FendleId): void
}

/** The kinds by which one looks through the library, in their order. */
export const libraryShelves: Readonly<Record<ShelfKind, Shelf>> = {
  note: { noun: 'note', open: openAllNotes },
  recipe: { noun: 'recipe', open: (fendleId) => openNotesOfKind('recipe', fendleId) },
  article_paper: { noun: 'article', open: (fendleId) => openThingList('article_paper', fendleId) },
  place: { noun: 'place', open: (fendleId) => openNotesOfKind('place', fendleId) },
  book: { noun: 'book', open: (fendleId) => openThingList('book', fendleId) },
  movie_tv: { noun: 'movie', open: (fendleId) => openThingList('movie_tv', fendleId) },
  product: { noun: 'product', open: (fendleId) => openThingList('product', fendleId) },
  website: { noun: 'website', open: (fendleId) => openThingList('website', fendleId) },
  event: { noun: 'event', open: (fendleId) => openThingList('event', fendleId) },
  podcast: { noun: 'podcast', open: (fendleId) => openThingList('podcast', fendleId) },
  file: { noun: 'file', open: openFileList },
  task: { noun: 'open task', open: openTasksTab },
}

/** Those that hold what was saved besides notes and tasks. */
export type ThingShelfKind = Exclude<ShelfKind, 'note' | 'task'>
