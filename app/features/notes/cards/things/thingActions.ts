import type { ThingView } from './thingView'

export type ThingAction =
  | 'open'
  /** Opens the page of a product or the tickets for an event. */
  | 'outside'
  /** Shows what the library knows about the thing. */
  | 'look'
  | 'search'
  | 'settings'
  | 'add'
  | 'save'
  | 'copy'
  | 'confirm'
  | 'reject'
  | 'show'
  | 'remove'

export type MenuAction = Exclude<ThingAction, 'settings'>

type Offered = {
  tap: ThingAction | null
  trailing: 'add' | 'search' | 'copy' | 'settings' | null
  menu: MenuAction[]
}

export function thingActions(view: ThingView): Offered {
  return { tap: tapOf(view), trailing: trailingOf(view), menu: menuOf(view) }
}

function tapOf({ state, waitsForAi, special, page, url, thing }: ThingView): ThingAction | null {
  if (state === 'looking') return waitsForAi ? 'settings' : null
  if (special?.kind === 'wifi') return special.password === null ? null : 'copy'
  if (page !== null || url !== null) return 'open'
  if (thing.saved) return 'look'
  return state === 'none' ? 'search' : null
}

function trailingOf({ state, waitsForAi, special, isSure }: ThingView): Offered['trailing'] {
  if (state === 'looking') return waitsForAi ? 'settings' : null
  if (special) return special.kind === 'wifi' && special.password !== null ? 'copy' : null
  if (isSure) return 'add'
  return state === 'none' ? 'search' : null
}

function menuOf({ state, special, page, url, isWritten, range, ...view }: ThingView): MenuAction[] {
  const { thing, outside } = view
  const isMatched = state === 'found' || state === 'possible'
  const isWifi = special?.kind === 'wifi'
  const isPage = thing.named !== null && special === null && url !== null
  const offers: [MenuAction, boolean][] = [
    ['search', state === 'none' && special === null],
    ['open', isMatched && (page !== null || url !== null)],
    ['outside', outside !== null],
    ['look', thing.saved !== null && page === null],
    ['add', isMatched && !isWifi],
    ['save', thing.named !== null && state !== 'looking' && special === null],
    ['copy', isWifi ? special.password !== null : url !== null],
    ['confirm', isPage && state === 'possible'],
    ['reject', isPage && !isWritten],
    ['show', range !== null],
    ['remove', true],
  ]
  return offers.filter(([, isOffered]) => isOffered).map(([action]) => action)
}
