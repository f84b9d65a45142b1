/** One row of a saved thing's overflow menu. */
export type OverflowRow = { id: string; label: string }

export const OVERFLOW_COPY = {
  moveToFendle: 'Move to fendle',
  addToFendle: 'Add to fendle',
  edit: 'Edit',
  openInSafari: 'Open in Safari',
  copyLink: 'Copy link',
  delete: 'Delete',
  putBack: 'Put back',
  markRead: 'Mark read',
  markOwned: 'Mark owned',
}

const STATE_VERBS = new Map([
  ['Articles', OVERFLOW_COPY.markRead],
  ['Books', OVERFLOW_COPY.markRead],
  ['Products', OVERFLOW_COPY.markOwned],
])

const TAKE_BACK_VERBS = new Map([
  ['watched', 'Not watched'],
  ['watching', 'Not watching'],
  ['read', 'Not read'],
  ['reading', 'Not reading'],
  ['abandoned', 'Not abandoned'],
  ['visited', 'Not visited'],
  ['owned', 'Not owned'],
  ['considering', 'Not considering'],
  ['listening', 'Not listening'],
  ['listened', 'Not listened'],
  ['attended', 'Not attended'],
  ['cancelled', 'Not cancelled'],
])

/** What one tap does to the state of a thing of this kind ("Books"). */
export function stateVerbFor(kindName: string | null): string | null {
  return STATE_VERBS.get(kindName ?? '') ?? null
}

export function takeBackVerbFor(state: string | null): string | null {
  return TAKE_BACK_VERBS.get(state ?? '') ?? null
}

export function filingLabelFor(kindName: string): string {
  return kindName === 'Notes' ? OVERFLOW_COPY.moveToFendle : OVERFLOW_COPY.addToFendle
}

export type OverflowMenuThing = {
  /** The kind as the library names it: "Books", "Notes". */
  kind: string
  state?: string | null
  /** The thing is already in the state that its kind's verb leads to. */
  stateApplied?: boolean
  archived?: boolean
  hasLink?: boolean
  canEdit?: boolean
}

export function overflowMenuRows(thing: OverflowMenuThing): OverflowRow[] {
  const { kind, state = null, stateApplied, archived = false, hasLink = false, canEdit } = thing
  const labels: [id: string, label: string | null | false | undefined][] = [
    ['moveTo', filingLabelFor(kind)],
    ['putBack', archived && OVERFLOW_COPY.putBack],
    ['stateVerb', !archived && !stateApplied && stateVerbFor(kind)],
    ['takeBackState', !archived && takeBackVerbFor(state)],
    ['openInSafari', kind === 'Websites' && hasLink && OVERFLOW_COPY.openInSafari],
    ['edit', canEdit && OVERFLOW_COPY.edit],
    ['copyLink', hasLink && OVERFLOW_COPY.copyLink],
    ['delete', OVERFLOW_COPY.delete],
  ]
  return labels.flatMap(([id, label]) => (label ? [{ id, label }] : []))
}
