import { type PreviewLine, shownLines } from '@fendles/core/note-text/previewLines'
import type { AiTransformAction, AiTransformResponse } from '@fendles/core/wire/aiTransform'
import { aiOff } from '@fendles/core/wording/aiOff'
import { z } from 'zod'
import { ApiError } from '../../base/api/ApiError'
import { isAiConsentRequired } from '../../base/api/aiConsent'
import { failureWording } from '../../base/api/failureWording'

export type AiAnswer = Exclude<AiTransformResponse, { mode: 'truncated' }>

/** The result of a writing tool. The note isn't changed until the person accepts the result. */
export type AiProposal =
  /**
   * `lines` is the new text as displayed, and `takenOut` the text that is shown crossed out. If both are empty, there
   * is nothing to keep.
   */
  | { kind: 'answer'; answer: AiAnswer; lines: PreviewLine[]; takenOut: PreviewLine[] }
  | { kind: 'truncated' }
  | { kind: 'error'; message: string }

export const AI_TOOL_LABEL: Record<AiTransformAction, string> = {
  proofread: 'Proofread',
  rewrite: 'Rewrite',
  summary: 'Summary',
  key_points: 'Key points',
  list: 'List',
  todos: 'Tasks',
}

const NO_CHANGES = 'Nothing to change — the note already looks good.'

const NOTHING_FOUND: Record<AiTransformAction, string> = {
  proofread: NO_CHANGES,
  rewrite: NO_CHANGES,
  list: NO_CHANGES,
  summary: 'This note is already too short to summarise.',
  key_points: 'No key points to pull out of this note.',
  todos: 'No new tasks in this note.',
}

const WRITING_TOOL_FAILED = 'Couldn’t run that — please try again.'
export const WRITING_TOOL_NOT_SENT =
  'Couldn’t run that — your latest edits haven’t synced yet. Try again when you’re online.'
export const AI_TARGET_CHANGED = 'Those words changed. Select them again.'
const TRUNCATED = 'Ran out of room to finish this — nothing changed. Try a shorter selection.'

export function proposalForAnswer(answer: AiTransformResponse): AiProposal {
  if (answer.mode === 'truncated') return { kind: 'truncated' }
  const lines = linesOf(answer)
  return { kind: 'answer', answer, lines, takenOut: linesTakenOut(answer, lines) }
}

function linesOf(answer: AiAnswer): PreviewLine[] {
  switch (answer.mode) {
    case 'patch':
      return answer.ops.flatMap(({ new_str }) => shownLines(new_str))
    case 'replace':
      return shownLines(answer.result)
    case 'items':
      // Shown without checkboxes, because people might expect to be able to choose among them.
      return answer.items.map((text) => ({ kind: 'item', text, number: null, depth: 0 }))
  }
}

function linesTakenOut(answer: AiAnswer, lines: readonly PreviewLine[]): PreviewLine[] {
  if (answer.mode !== 'patch') return []
  const kept = new Set(lines.map(({ text }) => text))
  return answer.ops
    .flatMap(({ old_str }) => shownLines(old_str))
    .filter(({ text }) => !kept.has(text))
}

export function hasTextToKeep(proposal: AiProposal): boolean {
  return proposal.kind === 'answer' && proposal.lines.length + proposal.takenOut.length > 0
}

export function aiProposalLabel(proposal: AiProposal): string {
  if (proposal.kind === 'answer') return AI_TOOL_LABEL[proposal.answer.action]
  return proposal.kind === 'truncated' ? 'Couldn’t finish that' : 'Couldn’t apply that'
}

/** The message for a result without new text. */
export function aiProposalMessage(proposal: AiProposal): string {
  if (proposal.kind === 'truncated') return TRUNCATED
  return proposal.kind === 'error' ? proposal.message : NOTHING_FOUND[proposal.answer.action]
}

export function writingToolFailureMessage(error: unknown): string {
  if (isAiConsentRequired(error)) return aiOff.needs('Writing tools', { plural: true, where: true })
  if (!(error instanceof ApiError)) return WRITING_TOOL_FAILED
  if (staleSelection.safeParse(error.body).success) return AI_TARGET_CHANGED
  // 501: the server has no language model. Its message names the tools that still work.
  if (error.status !== 501) return WRITING_TOOL_FAILED
  return failureWording(error, { offline: WRITING_TOOL_FAILED, otherwise: WRITING_TOOL_FAILED })
}

const staleSelection = z.object({ error: z.literal('stale_selection') })
