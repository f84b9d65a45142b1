import type { Moment } from '@fendles/app/base/dates/useMoment'
import { publicationYear } from '@fendles/app/parts/things/articleByline'
import { type BookAttributes, bookProgress } from '@fendles/app/parts/things/bookProgress'
import { dayToken } from '@fendles/app/parts/things/thingDates'
import type { SavedThing } from '@fendles/client/reads/savedThings'
import { bookSubjects } from '@fendles/core/things/bookSubjects'
import { parseThingAttributes } from '@fendles/core/things/thingAttributes'
import { thingPictureUrl } from '@fendles/core/things/thingPicture'
import { count } from '@fendles/core/wording/count'
import { factLine } from '@fendles/core/wording/factLine'
import { plainBlurb } from './plainBlurb'

export type ReadingState = {
  title: string
  qualifier: string | null
  /** The label of the button for the next step. */
  next: 'Start' | 'Update' | null
}

export function bookModel(thing: SavedThing, moment: Moment) {
  const book = parseThingAttributes('book', thing.attributes)
  return {
    coverUrl: thingPictureUrl(book),
    metaLine: factLine([
      book.authors?.flatMap((author) => author.trim() || []).join(', '),
      publicationYear(book.publishedAt),
      pagesWording(book),
      book.publisher,
    ]),
    blurb: plainBlurb(book.description ?? ''),
    subjects: factLine(bookSubjects(book.genres)),
    state: readingState(thing, book, moment),
    progress: progressShown(thing, book),
    pageCount: book.pageCount ?? null,
    page: book.progress?.page ?? null,
  }
}

function pagesWording({ pageCount = 0 }: BookAttributes): string | null {
  return Number.isInteger(pageCount) && pageCount > 0 ? count(pageCount, 'page') : null
}

function progressShown({ state }: SavedThing, book: BookAttributes): number | null {
  if (state === null) return null
  return state === 'read' ? 1 : bookProgress(book).fraction
}

function readingState(thing: SavedThing, book: BookAttributes, moment: Moment): ReadingState {
  const { label } = bookProgress(book)
  const day = dayToken(thing.stateAt, moment)
  switch (thing.state) {
    case 'read':
      return { title: 'Finished', qualifier: withSeparator(day ?? pagesWording(book)), next: null }
    case 'abandoned':
      return { title: 'Abandoned', qualifier: withSeparator(label ?? day), next: null }
    case 'reading': {
      const since = day && `since ${day}`
      return { title: 'Reading', qualifier: withSeparator(label ?? since), next: 'Update' }
    }
    default:
      return { title: 'Not started', qualifier: withSeparator(label), next: 'Start' }
  }
}

function withSeparator(words: string | null): string | null {
  return words && ` · ${words}`
}
