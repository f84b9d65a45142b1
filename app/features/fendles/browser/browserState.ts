import type { FendleSort } from '@fendles/app/parts/fendles/fendleSorts'
import type { FendleId } from '@fendles/core/ids/recordId'
import { FIRST_LIBRARY_VIEW, type LibraryView } from './library/libraryView'

/** The scroll position of a list: the row at its top edge, and how far that row is scrolled out of view. */
export type ScrollAnchor<Id extends string = FendleId> = {
  anchorId: Id | null
  anchorOffset: number
}

/** The state of a level of the tree, restored when the person returns to it. */
export type BrowserSnapshot = ScrollAnchor & {
  /** The fendle whose children are shown. Null for the top level. */
  parentId: FendleId | null
  selectedId: FendleId | null
  query: string
}

/** The two views of this tab. */
export const browserFaces = { fendles: 'Fendles', library: 'Library' } as const

export type BrowserFace = keyof typeof browserFaces

export type SavedBrowserState = {
  face: BrowserFace
  library: LibraryView
  snapshot: BrowserSnapshot
  history: BrowserSnapshot[]
  sort: FendleSort
}

export type BrowserState = SavedBrowserState & {
  /** The state before the search. Restored when it ends, unless the person has opened another level since. */
  preSearch: BrowserSnapshot | null
  /** Levels that the person has left by going back, so that they look the same when opened again. */
  visited: ReadonlyMap<string | null, BrowserSnapshot>
}

export type BrowserAction =
  | { type: 'hydrate'; saved: SavedBrowserState }
  // `parentId` is the level that reports the change. If another level has been opened since, the change is ignored.
  | { type: 'select'; parentId: string | null; id: FendleId | null }
  | { type: 'scroll'; parentId: string | null; anchor: ScrollAnchor }
  /** Opens a fendle's children. With `selectedId`, selects one of them. */
  | { type: 'explore'; parentId: FendleId | null; selectedId?: FendleId }
  /** Goes back to an earlier level, or up to the level that contains `selectedId`. */
  | { type: 'return'; parentId: FendleId | null; selectedId: FendleId | null }
  | { type: 'search'; query: string }
  | { type: 'end-search' }
  | { type: 'sort'; sort: FendleSort }
  | { type: 'face'; face: BrowserFace }
  | { type: 'change-library-view'; change: Partial<LibraryView> }

export const MAX_HISTORY_LENGTH = 25

const TOP: ScrollAnchor = { anchorId: null, anchorOffset: 0 }
export const ROOT: BrowserSnapshot = { ...TOP, parentId: null, selectedId: null, query: '' }
export const INITIAL_BROWSER_STATE: SavedBrowserState = {
  face: 'fendles',
  library: FIRST_LIBRARY_VIEW,
  snapshot: ROOT,
  history: [],
  sort: 'mine',
}

export function browserStateAt(saved: SavedBrowserState): BrowserState {
  return { ...saved, preSearch: null, visited: new Map() }
}

export function fendleBrowserReducer(state: BrowserState, action: BrowserAction): BrowserState {
  const { snapshot, history, visited } = state
  switch (action.type) {
    case 'hydrate': {
      const { saved } = action
      // If the person has already switched the view before the saved state was read, keep their choice.
      const hasChosen = state.face !== INITIAL_BROWSER_STATE.face
      return browserStateAt(hasChosen ? { ...saved, face: state.face } : saved)
    }
    case 'select':
      if (action.parentId !== snapshot.parentId) return state
      return { ...state, snapshot: { ...snapshot, selectedId: action.id } }
    case 'scroll':
      if (action.parentId !== snapshot.parentId) return state
      return { ...state, snapshot: { ...snapshot, ...action.anchor } }
    case 'explore': {
      const { parentId, selectedId } = action
      // A link can lead to the level that is already open.
      if (parentId === snapshot.parentId && snapshot.query === '')
        return selectedId ? { ...state, snapshot: snapshotAt(parentId, selectedId) } : state
      return {
        ...state,
        snapshot: selectedId ? snapshotAt(parentId, selectedId) : snapshotIn(state, parentId),
        history: [...history, snapshot].slice(-MAX_HISTORY_LENGTH),
        preSearch: null,
      }
    }
    case 'return': {
      const { parentId, selectedId } = action
      const index = history.findLastIndex((level) => level.parentId === parentId)
      return {
        ...state,
        snapshot: history[index] ?? snapshotAt(parentId, selectedId),
        history: history.slice(0, Math.max(0, index)),
        preSearch: null,
        visited: new Map(visited).set(snapshot.parentId, { ...snapshot, query: '' }),
      }
    }
    case 'search': {
      const { query } = action
      // Clears the selection, so that the first match gets selected. If a later match stayed selected, those above it
      // would be out of view.
      if (state.face === 'library') return withLibrary(state, { query, selectedId: null })
      const preSearch = state.preSearch ?? snapshot
      const selectedId = query.trim() === '' ? preSearch.selectedId : null
      return { ...state, snapshot: { ...snapshot, ...TOP, query, selectedId }, preSearch }
    }
    case 'end-search':
      if (state.face === 'library') return withLibrary(state, { query: '' })
      return {
        ...state,
        snapshot: { ...(state.preSearch ?? snapshot), query: '' },
        preSearch: null,
      }
    case 'sort':
      // The selected row stays in view, so the list would open in its middle.
      return { ...state, snapshot: { ...snapshot, ...TOP, selectedId: null }, sort: action.sort }
    case 'face':
      return { ...state, face: action.face }
    case 'change-library-view': {
      const { change } = action
      return withLibrary(state, change.sort ? { ...change, selectedId: null } : change)
    }
  }
}

function withLibrary(state: BrowserState, change: Partial<LibraryView>): BrowserState {
  return { ...state, library: { ...state.library, ...change } }
}

export function queryOf({ face, library, snapshot }: BrowserState): string {
  return face === 'library' ? library.query : snapshot.query
}

/** The state in which to open a level: as the person left it. */
export function snapshotIn({ history, visited }: BrowserState, parentId: FendleId | null) {
  const earlier = history.findLast((level) => level.parentId === parentId) ?? visited.get(parentId)
  return earlier ?? snapshotAt(parentId, null)
}

function snapshotAt(parentId: FendleId | null, selectedId: FendleId | null): BrowserSnapshot {
  return { ...ROOT, parentId, selectedId, anchorId: selectedId }
}
