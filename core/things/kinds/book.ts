import { z } from 'zod'
import { number, text, texts } from './attributeTypes'
import { defineThingKind } from './defineThingKind'

export const book = defineThingKind({
  wording: { one: 'a book', many: 'Books', label: 'Book' },
  removalTextByState: { reading: 'Not reading', read: 'Not read', abandoned: 'Not abandoned' },
  mark: { label: 'Mark read', state: 'read' },
  offered: ['abandoned'],
  filters: [
    { key: 'reading', label: 'Reading', match: ['reading'] },
    { key: 'to_read', label: 'To read', match: [null] },
    { key: 'read', label: 'Read', match: ['read'] },
  ],
  picture: 'coverUrl',
  page: null,
  attributes: z.looseObject({
    kind: z.literal('book'),
    authors: texts,
    publishedAt: text,
    pageCount: number,
    publisher: text,
    description: text,
    genres: texts,
    coverUrl: text,
    progress: z.looseObject({ page: number, percent: number }).optional(),
    isbn13: text,
    isbn10: text,
    googleBooksId: text,
  }),
})
