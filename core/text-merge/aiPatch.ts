/*
 * Applies the edits of an AI answer to a note as one unit: either all of them land, or a failure
 * tells what went wrong and no text comes back. Each `old_str` is looked up in the unchanged base
 * text, so no edit sees what another one wrote. The resolved edits are then sorted by offset and
 * stitched together in one pass, which also brings overlaps to light. The table check comes last
 * because it needs the finished text.
 */
import { at } from '../values/at'
import type { AiPatchOp } from '../wire/aiTransform'

/**
 * `start` and `end` are offsets in the base text, `end` excluded. `opIndex` keeps the edit's place
 * in the answer through the sort, so that a failure can name it.
 */
type ResolvedAiEdit = { start: number; end: number; new_str: string; opIndex: number }

export type AiPatchFailure = { message: string } & (
  | { code: 'stale_content' }
  | { code: 'empty_old_str' | 'no_match'; opIndex: number }
  | { code: 'multi_match'; opIndex: number; matchCount: number }
  | { code: 'overlapping_ops'; opIndex: number; conflictsWith: number }
  | { code: 'unsupported_markdown'; construct: 'table' }
)

type Refused = { ok: false; failure: AiPatchFailure }
type Applied = { ok: true; content: string }
type Resolved = Applied & { edits: ResolvedAiEdit[] }

type AiPatch = {
  current: string
  base: string
  ops: readonly AiPatchOp[]
}

/** Applies all edits of an AI answer to a note, or none. */
export function applyAiPatch({ current, base, ops }: AiPatch): Applied | Refused {
  if (current !== base) {
    return refused({
      code: 'stale_content',
      message: 'the note changed since the AI action ran; nothing was applied',
    })
  }
  const resolved = resolveAiPatch({ text: base, ops })
  return resolved.ok ? { ok: true, content: resolved.content } : resolved
}

function resolveAiPatch({
  text,
  ops,
}: {
  text: string
  ops: readonly AiPatchOp[]
}): Resolved | Refused {
  const edits: ResolvedAiEdit[] = []
  for (const [opIndex, { old_str, new_str }] of ops.entries()) {
    if (old_str === '') {
      return refused({ code: 'empty_old_str', message: 'an edit had an empty old_str', opIndex })
    }
    const { start, matchCount } = matchesOf(text, old_str)
    if (matchCount === 0) {
      const message = 'an edit referred to text that is not in the note'
      return refused({ code: 'no_match', message, opIndex })
    }
    if (matchCount > 1) {
      const message = `an edit matched ${matchCount} places in the note; it must match exactly one`
      return refused({ code: 'multi_match', message, opIndex, matchCount })
    }
    edits.push({ start, end: start + old_str.length, new_str, opIndex })
  }

  edits.sort((a, b) => a.start - b.start)
  let content = ''
  let position = 0
  for (const [index, { start, end, new_str, opIndex }] of edits.entries()) {
    // Edits that only touch pass: after one over 0 to 3, a start of 3 is fine and a start of 2 is
    // refused. `position` begins at 0, so the first edit can't fail here and `index - 1` exists.
    if (start < position) {
      const message = 'two edits changed the same text'
      const conflictsWith = at(edits, index - 1).opIndex
      return refused({ code: 'overlapping_ops', message, opIndex, conflictsWith })
    }
    content += text.slice(position, start) + new_str
    position = end
  }
  content += text.slice(position)

  // An AI answer may change a note's tables, but not add the first one.
  if (hasGfmTable(content) && !hasGfmTable(text)) {
    const message = 'the AI produced a table, which notes cannot store'
    return refused({ code: 'unsupported_markdown', message, construct: 'table' })
  }
  return { ok: true, content, edits }
}

function refused(failure: AiPatchFailure): Refused {
  return { ok: false, failure }
}

/** Overlapping matches count too. */
function matchesOf(text: string, search: string): { start: number; matchCount: number } {
  const start = text.indexOf(search)
  let matchCount = 0
  // Stepping by one finds `aa` twice in `aaa`. An empty `search` would never end this loop, so
  // resolveAiPatch refuses it beforehand.
  for (let found = start; found >= 0; found = text.indexOf(search, found + 1)) matchCount++
  return { start, matchCount }
}

/** Looks for the line that separates a table's header from its rows. */
function hasGfmTable(text: string): boolean {
  // A plain `---` rule has no pipe, so it doesn't count.
  return text
    .split('\n')
    .some((line) => /^[|:\- \t]+$/.test(line) && line.includes('|') && line.includes('-'))
}
