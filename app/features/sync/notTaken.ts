import type { NotTakenChange } from '@fendles/client/reads/notTakenChanges'
import {
  fendleAddRefusalSentence,
  isFendleAddRefusal,
} from '@fendles/core/fendles/fendleAddRefusal'
import { markdownFirstMeaningfulLine } from '@fendles/core/note-text/preview'
import type { OutboxOp } from '@fendles/core/wire/operations'
import { OTHERS_WOULD_SEE_CODE } from '@fendles/core/wire/othersWouldSee'

/** A change that the server refused or that could never be sent. */
export type NotTakenRow = {
  opId: string
  title: string
  message: string
  /** The server's version has been restored on this device. */
  isUndone: boolean
  /** The change can still be made if the person agrees that other people will see the note. */
  waitsForConsent: boolean
}

type Subject = { label: string; isNamed?: boolean }

const REVIEW: Subject = { label: 'Review decision' }
const FILING: Subject = { label: 'Filing' }
const THING: Subject = { label: 'Thing', isNamed: true }

const SUBJECTS: Record<OutboxOp['entity'], Subject> = {
  item: { label: 'Note', isNamed: true },
  share_capture: { label: 'Shared note', isNamed: true },
  category: { label: 'Fendle', isNamed: true },
  entity: THING,
  entity_kind: THING,
  smart_fendle: { label: 'Smart fendle' },
  account_layout: { label: 'Bottom bar or library sections' },
  note_look: { label: 'Where you left a shared note' },
  item_category: FILING,
  entity_category: FILING,
  correction: { label: 'Correction' },
  suggestion_decision: REVIEW,
  merge_decision: { label: 'Merging notes' },
  delete_decision: REVIEW,
  keep_offer_decision: REVIEW,
  keep_offer_mark: { label: 'Suggestion seen' },
  recipe_record: { label: 'Recipe' },
  recipe_action: { label: 'Recipe changes' },
  shopping_change: { label: 'Shopping list' },
  task_action: { label: 'Task changes' },
  item_entity: { label: 'Mention' },
  named_thing_verdict: { label: 'Link' },
  note_pair: { label: 'Linked notes' },
  fendle_suggestion_decision: { label: 'Suggested fendle' },
  connection: { label: 'Apple Calendar' },
  synced_record: { label: 'Calendar event' },
  recording: { label: 'Recording' },
  attachment: { label: 'File' },
  note_text_change: { label: 'Note change' },
}

/** Leaves out changes to recipes, because the person reviews them on the recipe's page. */
export function withoutRecipeChanges(changes: NotTakenChange[]): NotTakenChange[] {
  return changes.filter(({ entity }) => entity !== 'recipe_record' && entity !== 'recipe_action')
}

/** `checkpointAt` is when this device last had everything that the server has. */
export function notTakenRow(change: NotTakenChange, checkpointAt: number | null): NotTakenRow {
  const undone = isUndone(change, checkpointAt)
  const message = messageOf(change, undone)
  return {
    opId: change.opId,
    title: titleOf(change),
    message,
    isUndone: undone,
    waitsForConsent: waitsForConsent(change),
  }
}

export function waitsForConsent({ code }: NotTakenChange): boolean {
  return code === OTHERS_WOULD_SEE_CODE
}

export function isUndone({ refusedAt }: NotTakenChange, checkpointAt: number | null): boolean {
  return checkpointAt !== null && checkpointAt >= Date.parse(refusedAt)
}

function subjectOf({ entity }: NotTakenChange): Subject {
  const subjects: Partial<Record<string, Subject>> = SUBJECTS
  return subjects[entity] ?? { label: 'Change' }
}

function titleOf(change: NotTakenChange): string {
  const { code } = change
  const { label, isNamed = false } = subjectOf(change)
  if (isFendleMove(change) || isFendleAddRefusal(code) || waitsForConsent(change))
    return nameNow(change) || 'A note'
  const name = nameSent(change) || nameNow(change)
  return isNamed && name ? `${label} “${name}”` : label
}

function messageOf(change: NotTakenChange, undone: boolean): string {
  const { code } = change
  const reason = reasonOf(change)
  if (isFendleAddRefusal(code)) {
    const refusal = { code, fendleName: 'that fendle', ownerName: null }
    return reason || fendleAddRefusalSentence(refusal)
  }
  if (waitsForConsent(change)) return reason
  const outcome = outcomeOf(change, undone)
  if (!reason) return outcome
  return `${/[.!?]$/.test(reason) ? reason : `${reason}.`} ${outcome}`
}

/**
 * Only the server's messages are written for people. Errors detected on this device are technical, so they get a
 * general text.
 */
export function reasonOf({ reason, message }: NotTakenChange): string {
  if (reason === 'not_understood' || reason === 'never_queued') {
    return 'Fendles could not send this change.'
  }
  return message?.replace(/\s+/g, ' ').trim() ?? ''
}

function outcomeOf(change: NotTakenChange, undone: boolean): string {
  if (change.entity === 'task_action') return 'The task change was not saved.'
  if (!undone) return 'The server’s version comes back on the next sync.'
  if (isGone(change)) return 'The server does not have it, so it is gone from this phone too.'
  const [sent, current] = [nameSent(change), nameNow(change)]
  return sent && current && sent !== current
    ? `Back to “${current}”.`
    : 'The server’s version is back.'
}

/** Whether a changed note, thing or fendle is no longer on this phone. False for other changes. */
export function isGone(change: NotTakenChange): boolean {
  return subjectOf(change).isNamed === true && !change.isHere
}

/** The change would have put a note on other fendles. */
export function isFendleMove({ entity, field }: NotTakenChange): boolean {
  return entity === 'correction' && field === 'categories'
}

export function nameSent({ sentName }: NotTakenChange): string {
  return sentName?.trim() ?? ''
}

export function nameNow({ name, title, content }: NotTakenChange): string {
  return name?.trim() || title?.trim() || markdownFirstMeaningfulLine(content ?? '')
}
