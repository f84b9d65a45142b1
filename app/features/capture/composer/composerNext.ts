import { canSend, type DraftFacts, draftIsEmpty } from './draftFacts'

/** The docked sheet, a sheet on its way to a page, or the full page. */
export type ComposerSize = 'sheet' | 'growing' | 'page'

export type ComposerState = {
  host: 'route' | 'layer'
  size: ComposerSize
  /** While it is closing, a save runs and the surface leaves. */
  phase: 'open' | 'closing' | 'closed'
  /** A save hasn't reported back yet. */
  saving: boolean
  /** The one problem that the composer tells. */
  line: string | null
  /** It had to make way: if its save fails, it doesn't come back over what took its place. */
  forced: boolean
}

export type ComposerEvent =
  | OpenEvent
  /** Something else needs the place. */
  | { type: 'forceClose' }
  | { type: 'saved' }
  | { type: 'saveFailed'; message: string }

/** What matters only while one can write. */
type OpenEvent =
  | { type: 'dragStart' | 'grabBarTap' }
  /** The sheet's motion came to rest. */
  | { type: 'settled'; size: 'page' | 'sheet' }
  /** The person's ways out of a sheet and of a page. */
  | { type: 'send' | 'dimTouch' | 'back' | 'check' | 'androidBack' | 'escape' | 'discard' }
  | { type: 'takeFailed' | 'pickFailed'; message: string }
  | { type: 'typed' }

/** What the composer does next, in the order given. */
export type ComposerEffect =
  | 'blurEditor'
  | 'focusEditor'
  | 'stopTake'
  | 'save'
  /** Saves, then opens the saved note. */
  | 'saveAndHandOver'
  | 'close'
  /** Throws the draft away. */
  | 'discard'
  /** Brings the surface back after a save that failed. */
  | 'reopen'
  | 'unmountDim'
  | 'receiptAfterClose'
  /** Says that what was written waits in the draft. */
  | 'tellKept'
  /** Tells the host that the composer is gone. */
  | 'giveUp'

type ComposerStep = { state: ComposerState; effects: ComposerEffect[] }

export function initialComposerState(host: ComposerState['host']): ComposerState {
  const size = host === 'route' ? 'page' : 'sheet'
  return { host, size, phase: 'open', saving: false, line: null, forced: false }
}

/** Decides everything that a composer does. */
export function composerNext(
  state: ComposerState,
  event: ComposerEvent,
  facts: DraftFacts,
): ComposerStep {
  if (state.phase === 'closed') return stay(state)
  switch (event.type) {
    case 'saved':
      return state.saving ? step(state, { phase: 'closed', saving: false }) : stay(state)
    case 'saveFailed':
      return state.saving ? comeBack(state, event.message) : stay(state)
    case 'forceClose':
      return makeWay(state, facts)
    default:
      return state.phase === 'open' ? openNext(state, event, facts) : stay(state)
  }
}

function openNext(state: ComposerState, event: OpenEvent, facts: DraftFacts): ComposerStep {
  const { size, saving } = state
  switch (event.type) {
    case 'dragStart':
    case 'grabBarTap':
      return size === 'sheet' ? step(state, { size: 'growing' }) : stay(state)
    case 'settled':
      if (size === 'page') return stay(state)
      if (event.size === 'page') return step(state, { size: 'page', line: null }, 'unmountDim')
      return step(state, { size: 'sheet' })
    case 'send':
      if (size !== 'sheet' || saving || !canSend(facts)) return stay(state)
      return step(state, LEAVING, 'blurEditor', 'close', 'save', 'receiptAfterClose')
    case 'dimTouch':
      return size === 'sheet' ? closeAndKeep(state, facts) : stay(state)
    case 'androidBack':
    case 'escape':
      if (size === 'sheet') return closeAndKeep(state, facts)
      return size === 'page' ? leavePage(state, facts) : stay(state)
    case 'back':
      return size === 'page' ? leavePage(state, facts) : stay(state)
    case 'check':
      if (size !== 'page' || saving) return stay(state)
      if (draftIsEmpty(facts)) return closeAndKeep(state, facts)
      return step(state, SAVING, 'blurEditor', ...endTake(facts), 'saveAndHandOver')
    case 'discard':
      if (size === 'growing' || saving) return stay(state)
      return step(state, { phase: 'closed' }, 'blurEditor', 'discard', 'close')
    case 'takeFailed':
      return step(state, { line: event.message })
    case 'pickFailed': {
      const told = { line: event.message }
      const mayWriteOn = size === 'sheet' && !facts.recording
      return mayWriteOn ? step(state, told, 'focusEditor') : step(state, told)
    }
    case 'typed':
      return state.line ? step(state, { line: null }) : stay(state)
  }
}

const SAVING = { saving: true, line: null } as const
const LEAVING = { phase: 'closing', ...SAVING } as const

/** What was written waits in the draft for the next time. */
function closeAndKeep(state: ComposerState, facts: DraftFacts): ComposerStep {
  const told = draftIsEmpty(facts) ? [] : (['tellKept'] as const)
  return step(state, { phase: 'closed' }, 'blurEditor', 'close', ...told)
}

/** Leaving a page saves what is on it. */
function leavePage(state: ComposerState, facts: DraftFacts): ComposerStep {
  if (state.saving) return stay(state)
  if (draftIsEmpty(facts)) return closeAndKeep(state, facts)
  const first = ['blurEditor', ...endTake(facts)] as const
  // A page of its own is gone for good: if its save fails, the save itself tells the person.
  if (state.host === 'route') return step(state, { phase: 'closed' }, ...first, 'save', 'close')
  return step(state, LEAVING, ...first, 'close', 'save')
}

/** Nobody said that the note is finished, and once it is saved, others may read it. */
function makeWay(state: ComposerState, facts: DraftFacts): ComposerStep {
  if (state.host === 'route') return stay(state)
  return state.saving ? step(state, { forced: true }) : closeAndKeep(state, facts)
}

function comeBack(state: ComposerState, message: string): ComposerStep {
  const failed = { saving: false, line: message }
  if (state.forced) return step(state, { ...failed, phase: 'closed' }, 'giveUp')
  if (state.phase === 'open') return step(state, failed)
  return step(state, { ...failed, phase: 'open' }, 'reopen')
}

const endTake = ({ recording }: DraftFacts) => (recording ? (['stopTake'] as const) : [])

const stay = (state: ComposerState): ComposerStep => ({ state, effects: [] })

function step(
  state: ComposerState,
  change: Partial<ComposerState>,
  ...effects: ComposerEffect[]
): ComposerStep {
  return { state: { ...state, ...change }, effects }
}
