import type { KindWords } from './kinds/defineThingKind'
import { thingKinds } from './thingKinds'

/** What lists, colours and glyphs tell apart: the kinds of things, and what is no thing. */
export const libraryKinds = {
  ...thingKinds,
  note: { words: { one: 'a note', many: 'Notes', label: 'Note' } },
  file: { words: { one: 'a file', many: 'Files', label: 'File' } },
  link: { words: { one: 'a link', many: 'Links', label: 'Link' } },
} satisfies Record<string, { words: KindWords }>

export type LibraryKind = keyof typeof libraryKinds
