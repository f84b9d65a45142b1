import type { BrowserSort } from '@fendles/app/parts/fendles/browserSort'
import type { FendleId } from '@fendles/core/ids/recordId'
import { FIRST_LIBRARY_VIEW, type LibraryView } from './library/libraryView'

/** How far a list was scrolled: so far into this row. */
export type ScrollAnchor<Id extends string = FendleId> = {
  anchorId: Id | null
  anchorOffset: number
}

/** A level of the tree, as one finds it on coming back. */
export type BrowserSnapshot = ScrollAnchor & {
  /** The fendle whose children show; null for those at the top. */
  parentId: FendleId | null
  selectedId: FendleId | null
  query: string
}

/** What one looks through here. */
export const browserFaces = { fendles: 'Fendles', library: 'Library' } as const

export type BrowserFace = keyof typeof browserFaces

/** Where the browser opens the next time. */
export type SavedSpot = {
  face: BrowserFace
  library: LibraryView
  snapshot: BrowserSnapshot
  /** The way here, for going back. */
  history: BrowserSnapshot[]
  sort: BrowserSort
}

export type BrowserState = SavedSpot & {
  /** Where the search began, and where its end leads back to. */
  preSearch: BrowserSnapshot | null
  /** The levels that were gone back from, to find them again as they were. */
  visited: ReadonlyMap<string | null, BrowserSnapshot>
}

export type BrowserAction =
  | { type: 'hydrate'; spot: SavedSpot }
  // A level that still glides while the next one slides in tells so too late to count.
  | { type: 'select'; parentId: string | null; id: FendleId | null }
  | { type: 'scroll'; parentId: string | null; spot: ScrollAnchor }
  /** Into a fendle, or with `selectedId` to a deeper one. */
  | { type: 'explore'; parentId: FendleId | null; selectedId?: FendleId }
  /** Back to a level on the way here, or up to one that holds `selectedId`. */
  | { type: 'return'; parentId: FendleId | null; selectedId: FendleId | null }
  | { type: 'search'; query: string }
  | { type: 'end-search' }
  | { type: 'sort'; sort: BrowserSort }
  | { type: 'face'; face: BrowserFace }
  | { type: 'look-at-library'; change: Partial<LibraryView> }

export const HISTORY_LIMIT = 25

const TOP: ScrollAnchor = { anchorId: null, anchorOffset: 0 }
export const ROOT: BrowserSnapshot = { ...TOP, parentId: null, selectedId: null, query: '' }
export const FIRST_SPOT: SavedSpot = {
  face: 'fendles',
  library: FIRST_LIBRARY_VIEW,
  snapshot: ROOT,
  history: [],
  sort: 'mine',
}

export function browserStateAt(spot: SavedSpot): BrowserState {
  return { ...spot, preSearch: null, visited: new Map() }
}

export function fendleBrowserReducer(state: BrowserState, action: BrowserAction): BrowserState {
  const { snapshot, history, visited } = state
  switch (action.type) {
    case 'hydrate': {
      const { spot } = action
      // Somebody quick has chosen before the spot was read.
      const hasChosen = state.face !== FIRST_SPOT.face
      return browserStateAt(hasChosen ? { ...spot, face: state.face } : spot)
    }
    case 'select':
      if (action.parentId !== snapshot.parentId) return state
      return { ...state, snapshot: { ...snapshot, selectedId: action.id } }
    case 'scroll':
      if (action.parentId !== snapshot.parentId) return state
      return { ...state, snapshot: { ...snapshot, ...action.spot } }
    case 'explore': {
      const { parentId, selectedId } = action
      return {
        ...state,
        snapshot: selectedId ? snapshotAt(parentId, selectedId) : snapshotIn(state, parentId),
        history: [...history, snapshot].slice(-HISTORY_LIMIT),
        preSearch: null,
      }
    }
    case 'return': {
      const { parentId, selectedId } = action
      const at = history.findLastIndex((spot) => spot.parentId === parentId)
      return {
        ...state,
        snapshot: history[at] ?? snapshotAt(parentId, selectedId),
        history: history.slice(0, Math.max(0, at)),
        preSearch: null,
        visited: new Map(visited).set(snapshot.parentId, { ...snapshot, query: '' }),
      }
    }
    case 'search':
      if (state.face === 'library') return withLibrary(state, { query: action.query })
      return {
        ...state,
        snapshot: { ...snapshot, ...TOP, query: action.query },
        preSearch: state.preSearch ?? snapshot,
      }
    case 'end-search':
      if (state.face === 'library') return withLibrary(state, { query: '' })
      return {
        ...state,
        snapshot: { ...(state.preSearch ?? snapshot), query: '' },
        preSearch: null,
      }
    case 'sort':
      return { ...state, snapshot: { ...snapshot, ...TOP }, sort: action.sort }
    case 'face':
      return { ...state, face: action.face }
    case 'look-at-library':
      return withLibrary(state, action.change)
  }
}

function withLibrary(state: BrowserState, change: Partial<LibraryView>): BrowserState {
  return { ...state, library: { ...state.library, ...change } }
}

/** What one searches for in the face that shows. */
export function queryOf({ face, library, snapshot }: BrowserState): string {
  return face === 'library' ? library.query : snapshot.query
}

/** How a level looks when one gets there: as one left it. */
export function snapshotIn({ history, visited }: BrowserState, parentId: FendleId | null) {
  const left = history.findLast((spot) => spot.parentId === parentId) ?? visited.get(parentId)
  return left ?? snapshotAt(parentId, null)
}

function snapshotAt(parentId: FendleId | null, selectedId: FendleId | null): BrowserSnapshot {
  return { ...ROOT, parentId, selectedId, anchorId: selectedId }
}
