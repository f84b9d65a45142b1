import { startWithCapital } from '../values/startWithCapital'
import type { ThingKindDefinition } from './kinds/defineThingKind'
import { type LibraryKind, libraryKinds } from './libraryKinds'

export type OverflowRow = {
  id: string
  label: string
  /** The current value, shown at the end of the row. */
  value?: string
}

const KINDS: Record<LibraryKind, Partial<ThingKindDefinition>> = libraryKinds

/** The beginning of a row's id, followed by the state that the row sets: `state:considering`. */
export const STATE_ROW = 'state:'

export type OverflowMenuThing = {
  kind: LibraryKind
  state?: string | null
  archived?: boolean
  hasLink?: boolean
  canRename?: boolean
  canEdit?: boolean
  browser?: string
}

export function overflowMenuRows(thing: OverflowMenuThing): OverflowRow[] {
  const { kind, state = null, archived = false, hasLink = false, browser = 'browser' } = thing
  const { mark, removalTextByState, offered = [] } = KINDS[kind]
  const otherStates = offered.filter((otherState) => otherState !== state)
  const labels: [id: string, label: string | null | false | undefined][] = [
    ['moveTo', kind === 'note' ? 'Move to fendle' : 'Add to fendle'],
    ['putBack', archived && 'Put back'],
    ['stateVerb', !archived && mark?.state !== state && mark?.label],
    ...otherStates.map((otherState): [string, string | false] => [
      STATE_ROW + otherState,
      !archived && startWithCapital(otherState),
    ]),
    ['takeBackState', !archived && state !== null && removalTextByState?.[state]],
    ['openInBrowser', kind === 'website' && hasLink && `Open in ${browser}`],
    ['rename', thing.canRename && 'Rename'],
    ['edit', thing.canEdit && 'Edit'],
    ['copyLink', hasLink && 'Copy link'],
    ['delete', 'Delete'],
  ]
  return labels.flatMap(([id, label]) => (label ? [{ id, label }] : []))
}
