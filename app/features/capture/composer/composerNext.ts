import { canSend, type DraftFacts, draftIsEmpty } from './draftFacts'

/** The sheet above the keyboard, a sheet that is growing into a page, or the full page. */
export type ComposerSize = 'sheet' | 'growing' | 'page'

export type ComposerState = {
  host: 'route' | 'layer'
  size: ComposerSize
  /** "closing": the composer disappears while the note is being saved. */
  phase: 'open' | 'closing' | 'closed'
  saving: boolean
  problem: string | null
  /**
   * Something else, such as the box for a new task, has replaced the composer during a save. The
   * composer must not reappear if the save fails, and the saved note's page must not open.
   */
  forced: boolean
}

export type ComposerEvent =
  | OpenEvent
  /** Something else needs the composer's place. */
  | { type: 'forceClose' }
  | { type: 'saved' }
  | { type: 'saveFailed'; message: string }

/** Events that are ignored unless the composer is open. */
type OpenEvent =
  | { type: 'dragStart' | 'grabBarTap' }
  | { type: 'settled'; size: 'page' | 'sheet' }
  | { type: 'send' | 'dimTouch' | 'back' | 'checkmark' | 'androidBack' | 'discard' }
  | { type: 'pickFailed'; message: string }
  | { type: 'typed' }

export type ComposerEffect =
  | 'blurEditor'
  | 'focusEditor'
  | 'stopRecording'
  | 'save'
  /** Saves the note, then opens its page. */
  | 'saveAndHandOver'
  | 'close'
  | 'discard'
  | 'reopen'
  /** Removes the dimmed background, which the full page covers. */
  | 'unmountDim'
  | 'receiptAfterClose'
  | 'showDraftSaved'
  /** Tells the host to remove the composer. */
  | 'giveUp'

type ComposerStep = { state: ComposerState; effects: ComposerEffect[] }

export function initialComposerState(host: ComposerState['host']): ComposerState {
  const size = host === 'route' ? 'page' : 'sheet'
  return { host, size, phase: 'open', saving: false, problem: null, forced: false }
}

/** The reducer that decides what a composer does after each event. */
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
      return state.saving ? reopenAfterFailure(state, event.message) : stay(state)
    case 'forceClose':
      return closeWithoutSaving(state, facts)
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
      if (event.size === 'page') return step(state, { size: 'page', problem: null }, 'unmountDim')
      return step(state, { size: 'sheet' })
    case 'send':
      if (size !== 'sheet' || saving || !canSend(facts)) return stay(state)
      return step(state, LEAVING, 'blurEditor', 'close', 'save', 'receiptAfterClose')
    case 'dimTouch':
      return size === 'sheet' ? closeAndKeepDraft(state, facts) : stay(state)
    case 'androidBack':
      if (size === 'sheet') return closeAndKeepDraft(state, facts)
      return size === 'page' ? leavePage(state, facts) : stay(state)
    case 'back':
      return size === 'page' ? leavePage(state, facts) : stay(state)
    case 'checkmark':
      if (size !== 'page' || saving) return stay(state)
      if (draftIsEmpty(facts)) return closeAndKeepDraft(state, facts)
      return step(state, SAVING, 'blurEditor', ...stopRecording(facts), 'saveAndHandOver')
    case 'discard':
      if (size === 'growing' || saving) return stay(state)
      return step(state, { phase: 'closed' }, 'blurEditor', 'discard', 'close')
    case 'pickFailed': {
      const withMessage = { problem: event.message }
      const canKeepTyping = size === 'sheet' && !facts.recording
      return canKeepTyping ? step(state, withMessage, 'focusEditor') : step(state, withMessage)
    }
    case 'typed':
      return state.problem ? step(state, { problem: null }) : stay(state)
  }
}

const SAVING = { saving: true, problem: null } as const
const LEAVING = { phase: 'closing', ...SAVING } as const

function closeAndKeepDraft(state: ComposerState, facts: DraftFacts): ComposerStep {
  const messages = draftIsEmpty(facts) ? [] : (['showDraftSaved'] as const)
  return step(state, { phase: 'closed' }, 'blurEditor', 'close', ...messages)
}

function leavePage(state: ComposerState, facts: DraftFacts): ComposerStep {
  if (state.saving) return stay(state)
  if (draftIsEmpty(facts)) return closeAndKeepDraft(state, facts)
  const first = ['blurEditor', ...stopRecording(facts)] as const
  // A composer on its own screen can't reopen after a failed save, so `save` shows the error as a message instead.
  if (state.host === 'route') return step(state, { phase: 'closed' }, ...first, 'save', 'close')
  return step(state, LEAVING, ...first, 'close', 'save')
}

/**
 * Makes room for something else without saving the note: the person hasn't said that it is finished, and saving could
 * show it to other people.
 */
function closeWithoutSaving(state: ComposerState, facts: DraftFacts): ComposerStep {
  if (state.host === 'route') return stay(state)
  return state.saving ? step(state, { forced: true }) : closeAndKeepDraft(state, facts)
}

function reopenAfterFailure(state: ComposerState, message: string): ComposerStep {
  const failed = { saving: false, problem: message }
  if (state.forced) return step(state, { ...failed, phase: 'closed' }, 'giveUp')
  if (state.phase === 'open') return step(state, failed)
  return step(state, { ...failed, phase: 'open' }, 'reopen')
}

const stopRecording = ({ recording }: DraftFacts) => (recording ? (['stopRecording'] as const) : [])

const stay = (state: ComposerState): ComposerStep => ({ state, effects: [] })

function step(
  state: ComposerState,
  change: Partial<ComposerState>,
  ...effects: ComposerEffect[]
): ComposerStep {
  return { state: { ...state, ...change }, effects }
}
