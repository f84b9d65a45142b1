import type { BrowserSort } from '../../../parts/fendles/browserSort'

/** How far a list was scrolled: so far into this row. */
export type ScrollPlace = { anchorId: string | null; anchorOffset: number }

/** A level of the tree, as one finds it on coming back. */
export type BrowserSnapshot = ScrollPlace & {
  /** The fendle whose children show; null for those at the top. */
  parentId: string | null
  selectedId: string | null
  query: string
}

/** Where the browser opens the next time. */
export type SavedPlace = {
  snapshot: BrowserSnapshot
  /** The way here, for going back. */
  history: BrowserSnapshot[]
  sort: BrowserSort
}

export type BrowserState = SavedPlace & {
  /** Where the search began, and where its end leads back to. */
  preSearch: BrowserSnapshot | null
  /** The levels that were gone back from, to find them again as they were. */
  visited: ReadonlyMap<string | null, BrowserSnapshot>
}

export type BrowserAction =
  | { type: 'hydrate'; place: SavedPlace }
  // A level that still glides while the next one slides in tells so too late to count.
  | { type: 'select'; parentId: string | null; id: string | null }
  | { type: 'scroll'; parentId: string | null; place: ScrollPlace }
  /** Into a fendle, or with `selectedId` to a deeper one. */
  | { type: 'explore'; parentId: string | null; selectedId?: string }
  /** Back to a level on the way here, or up to one that holds `selectedId`. */
  | { type: 'return'; parentId: string | null; selectedId: string | null }
  | { type: 'search'; query: string }
  | { type: 'end-search' }
  | { type: 'sort'; sort: BrowserSort }

export const HISTORY_LIMIT = 25

const TOP: ScrollPlace = { anchorId: null, anchorOffset: 0 }
export const ROOT: BrowserSnapshot = { ...TOP, parentId: null, selectedId: null, query: '' }
export const FIRST_PLACE: SavedPlace = { snapshot: ROOT, history: [], sort: 'mine' }

export function browserStateAt(place: SavedPlace): BrowserState {
  return { ...place, preSearch: null, visited: new Map() }
}

export function fendleBrowserReducer(state: BrowserState, action: BrowserAction): BrowserState {
  const { snapshot, history, visited } = state
  switch (action.type) {
    case 'hydrate':
      return browserStateAt(action.place)
    case 'select':
      if (action.parentId !== snapshot.parentId) return state
      return { ...state, snapshot: { ...snapshot, selectedId: action.id } }
    case 'scroll':
      if (action.parentId !== snapshot.parentId) return state
      return { ...state, snapshot: { ...snapshot, ...action.place } }
    case 'explore': {
      const { parentId, selectedId } = action
      return {
        ...state,
        snapshot: selectedId ? placeAt(parentId, selectedId) : placeIn(state, parentId),
        history: [...history, snapshot].slice(-HISTORY_LIMIT),
        preSearch: null,
      }
    }
    case 'return': {
      const { parentId, selectedId } = action
      const at = history.findLastIndex((place) => place.parentId === parentId)
      return {
        ...state,
        snapshot: history[at] ?? placeAt(parentId, selectedId),
        history: history.slice(0, Math.max(0, at)),
        preSearch: null,
        visited: new Map(visited).set(snapshot.parentId, { ...snapshot, query: '' }),
      }
    }
    case 'search':
      return {
        ...state,
        snapshot: { ...snapshot, ...TOP, query: action.query },
        preSearch: state.preSearch ?? snapshot,
      }
    case 'end-search':
      return {
        ...state,
        snapshot: { ...(state.preSearch ?? snapshot), query: '' },
        preSearch: null,
      }
    case 'sort':
      return { ...state, snapshot: { ...snapshot, ...TOP }, sort: action.sort }
  }
}

/** How a level looks when one gets there: as one left it. */
export function placeIn({ history, visited }: BrowserState, parentId: string | null) {
  const left = history.findLast((place) => place.parentId === parentId) ?? visited.get(parentId)
  return left ?? placeAt(parentId, null)
}

function placeAt(parentId: string | null, selectedId: string | null): BrowserSnapshot {
  return { ...ROOT, parentId, selectedId, anchorId: selectedId }
}
