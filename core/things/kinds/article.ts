import { z } from 'zod'
import { number, text, texts } from './attributeTypes'
import { defineThingKind } from './defineThingKind'

export const article = defineThingKind({
  wording: { one: 'an article', many: 'Articles', label: 'Article' },
  removalTextByState: { read: 'Not read' },
  mark: { label: 'Mark read', state: 'read' },
  filters: [
    { key: 'unread', label: 'Unread', match: [null] },
    { key: 'read', label: 'Read', match: ['read'] },
  ],
  picture: null,
  page: 'sourceUrl',
  attributes: z.looseObject({
    kind: z.literal('article_paper'),
    subtype: z.enum(['article', 'paper', 'post']).optional(),
    publisher: text,
    authors: texts,
    publishedAt: text,
    readingMinutes: number,
    pageCount: number,
    venue: text,
    abstract: text,
    sourceUrl: text,
  }),
})
