import type { KindWording } from './kinds/defineThingKind'
import { thingKinds } from './thingKinds'

/** What lists, colours and glyphs tell apart: the kinds of things, and what is no thing. */
export const libraryKinds = {
  ...thingKinds,
  note: { wording: { one: 'a note', many: 'Notes', label: 'Note' } },
  file: { wording: { one: 'a file', many: 'Files', label: 'File' } },
  link: { wording: { one: 'a link', many: 'Links', label: 'Link' } },
} satisfies Record<string, { wording: KindWording }>

export type LibraryKind = keyof typeof libraryKinds
