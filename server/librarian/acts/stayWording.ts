import { FENDLE_GONE_PROBLEM } from '@fendles/core/fendles/fendleRules'
import { groupBy } from '@fendles/core/values/groupBy'
import { numberWording } from '@fendles/core/wording/count'

const REASONS = {
  moved: ['This note was moved since.', 'notes were moved since.'],
  deleted: ['This note was deleted since.', 'notes were deleted since.'],
  shared: [
    'This note stays, as others see one of the fendles.',
    'notes stay, as others see one of the fendles.',
  ],
  yours: ['This note waits for your word.', 'notes wait for your word.'],
  noteChanged: ['This note was changed since.', 'notes were changed since.'],
  thingChanged: ['This was changed since.', 'saved things were changed since.'],
  thingGone: ['This is no longer in your library.', 'saved things are no longer in your library.'],
  thingMoved: ['Something on this fendle was moved since.', 'saved things were moved since.'],
  fendleGone: [FENDLE_GONE_PROBLEM, 'fendles are no longer in your library.'],
  fendleChanged: ['This fendle was changed since.', 'fendles were changed since.'],
  fendleUsed: ['This fendle holds something.', 'fendles hold something.'],
  fendleShared: ['Others see this fendle, so it stays.', 'fendles stay, as others see them.'],
  fendleYours: ['This change waits for your word.', 'changes wait for your word.'],
} as const

/** Why something was left unchanged: one of our reasons, or the message of a rule that refused the change. */
export type StayReason = keyof typeof REASONS | { refused: string }

/** The explanation for the person. Null if everything was changed. */
export function stayWording(reasons: readonly StayReason[]): string | null {
  const sentences = [...groupBy(reasons, sentenceKey)].map(([reason, alike]) => {
    if (typeof reason !== 'string' || !isOurs(reason)) return reason
    const [one, many] = REASONS[reason]
    return alike.length === 1 ? one : `${numberWording(alike.length)} ${many}`
  })
  return sentences.join(' ') || null
}

function sentenceKey(reason: StayReason): string {
  return typeof reason === 'string' ? reason : reason.refused
}

function isOurs(reason: string): reason is keyof typeof REASONS {
  return Object.hasOwn(REASONS, reason)
}
