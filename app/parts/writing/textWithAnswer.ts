import { textNodes } from '@fendles/core/note-text/textNodes'
import { type AiPatchFailure, applyAiPatch } from '@fendles/core/text-merge/aiPatch'
import { blocksText } from '../notes/addedText'
import type { AiAnswer } from './aiProposal'

type Kept = { ok: true; content: string } | { ok: false; message: string }

export function textWithAnswer(
  content: string,
  answer: Exclude<AiAnswer, { mode: 'items' }>,
): Kept {
  // Despite its name, this mode adds the result, such as a summary, above the text.
  if (answer.mode === 'replace') {
    return { ok: true, content: `${answer.result.trim()}\n\n${content.trimStart()}`.trimEnd() }
  }
  const patched = applyAiPatch({ current: content, base: answer.baseContent, ops: answer.ops })
  return patched.ok ? patched : { ok: false, message: REFUSALS[patched.failure.code] }
}

const REFUSALS: Record<AiPatchFailure['code'], string> = {
  stale_content: 'The note changed while that ran — nothing was applied. Try again.',
  no_match: 'That suggestion didn’t match the note — nothing was applied.',
  multi_match: 'That suggestion was ambiguous — nothing was applied.',
  overlapping_ops: 'Those suggestions conflicted — nothing was applied.',
  empty_old_str: 'That suggestion was malformed — nothing was applied.',
  unsupported_markdown: 'That would add formatting notes can’t store — nothing was applied.',
}

export function taskLines(tasks: readonly string[]): string {
  const items = tasks.map((task) => ({ checked: false, children: textNodes(task), sublists: [] }))
  return blocksText([{ type: 'list', ordered: false, start: 1, items }])
}
