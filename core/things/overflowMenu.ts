import type { ThingKindDefinition } from './kinds/defineThingKind'
import { type LibraryKind, libraryKinds } from './libraryKinds'

/** One row of a saved thing's overflow menu. */
export type OverflowRow = { id: string; label: string }

const OVERFLOW_COPY = {
  moveToFendle: 'Move to fendle',
  addToFendle: 'Add to fendle',
  edit: 'Edit',
  openInSafari: 'Open in Safari',
  copyLink: 'Copy link',
  delete: 'Delete',
  putBack: 'Put back',
}

const KINDS: Record<LibraryKind, Partial<ThingKindDefinition>> = libraryKinds

export type OverflowMenuThing = {
  kind: LibraryKind
  state?: string | null
  /** The thing is already in the state that its kind is marked with. */
  stateApplied?: boolean
  archived?: boolean
  hasLink?: boolean
  canEdit?: boolean
}

export function overflowMenuRows(thing: OverflowMenuThing): OverflowRow[] {
  const { kind, state = null, stateApplied, archived = false, hasLink = false, canEdit } = thing
  const { mark, states } = KINDS[kind]
  const labels: [id: string, label: string | null | false | undefined][] = [
    ['moveTo', kind === 'note' ? OVERFLOW_COPY.moveToFendle : OVERFLOW_COPY.addToFendle],
    ['putBack', archived && OVERFLOW_COPY.putBack],
    ['stateVerb', !archived && !stateApplied && mark?.label],
    ['takeBackState', !archived && state !== null && states?.[state]],
    ['openInSafari', kind === 'website' && hasLink && OVERFLOW_COPY.openInSafari],
    ['edit', canEdit && OVERFLOW_COPY.edit],
    ['copyLink', hasLink && OVERFLOW_COPY.copyLink],
    ['delete', OVERFLOW_COPY.delete],
  ]
  return labels.flatMap(([id, label]) => (label ? [{ id, label }] : []))
}
