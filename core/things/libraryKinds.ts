import type { KindWording } from './kinds/defineThingKind'
import { thingKinds } from './thingKinds'

/** All kinds of things, and what else a fendle can hold. */
export const libraryKinds = {
  ...thingKinds,
  note: { wording: { one: 'a note', many: 'Notes', label: 'Note' } },
  file: { wording: { one: 'a file', many: 'Files', label: 'File' } },
  link: { wording: { one: 'a link', many: 'Links', label: 'Link' } },
} satisfies Record<string, { wording: KindWording }>

export type LibraryKind = keyof typeof libraryKinds
