import { FENDLE_GONE_PROBLEM } from '@fendles/core/fendles/fendleRules'
import { groupBy } from '@fendles/core/values/groupBy'
import { numberWording } from '@fendles/core/wording/count'

const REASONS = {
  moved: ['This note has been moved in the meantime.', 'notes have been moved in the meantime.'],
  deleted: [
    'This note has been deleted in the meantime.',
    'notes have been deleted in the meantime.',
  ],
  shared: [
    'This note stays, as others see one of the fendles.',
    'notes stay, as others see one of the fendles.',
  ],
  yours: ['This note needs your approval.', 'notes need your approval.'],
  noteChanged: [
    'This note has been changed in the meantime.',
    'notes have been changed in the meantime.',
  ],
  thingChanged: [
    'This has been changed in the meantime.',
    'saved things have been changed in the meantime.',
  ],
  thingGone: ['This is no longer in your library.', 'saved things are no longer in your library.'],
  thingMoved: [
    'Something on this fendle has been moved in the meantime.',
    'saved things have been moved in the meantime.',
  ],
  fendleGone: [FENDLE_GONE_PROBLEM, 'fendles are no longer in your library.'],
  fendleChanged: [
    'This fendle has been changed in the meantime.',
    'fendles have been changed in the meantime.',
  ],
  fendleUsed: ['This fendle isn’t empty.', 'fendles aren’t empty.'],
  notesOfOthers: [
    'Others have notes on this fendle, so it can’t be merged.',
    'fendles can’t be merged, as others have notes on them.',
  ],
  fendleUnshared: ['This fendle is no longer shared.', 'fendles are no longer shared.'],
  fendleShared: ['Others see this fendle, so it stays.', 'fendles stay, as others see them.'],
  fendleYours: ['This change needs your approval.', 'changes need your approval.'],
} as const

/** Why something was left unchanged, or what an undo didn't bring back. */
export type StayReason = keyof typeof REASONS | { refused: string }

/** Null if everything was changed. With `othersChanged`, "this note" is one of several. */
export function stayWording(
  reasons: readonly StayReason[],
  { othersChanged = false } = {},
): string | null {
  const sentences = [...groupBy(reasons, sentenceKey)].map(([reason, alike]) => {
    if (typeof reason !== 'string' || !isOurs(reason)) return reason
    const [one, many] = REASONS[reason]
    if (alike.length > 1) return `${numberWording(alike.length)} ${many}`
    return othersChanged ? one.replace('This note', 'One note') : one
  })
  return sentences.join(' ') || null
}

function sentenceKey(reason: StayReason): string {
  return typeof reason === 'string' ? reason : reason.refused
}

function isOurs(reason: string): reason is keyof typeof REASONS {
  return Object.hasOwn(REASONS, reason)
}
