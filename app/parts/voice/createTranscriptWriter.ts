import { editText } from '@fendles/core/note-document/editText'
import type { LiveTranscript } from '@fendles/core/recordings/liveTranscript'
import { commonSuffix } from '@fendles/core/text-merge/diff/commonEnds'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import { UNSPACED_SCRIPTS } from '@fendles/core/values/unspacedScripts'
import * as Y from 'yjs'
import { WRITER } from '../editor/link/origins'

export type TranscriptWriter = ReturnType<typeof createTranscriptWriter>

/**
 * Writes what somebody says at the end of a note, as a paragraph of its own. Words that are settled
 * are written once: the person may change them while they go on speaking. Those that they change
 * earlier are settled by that.
 */
export function createTranscriptWriter(body: Y.Text) {
  const gap = /\S/.test(body.toString()) ? '\n\n' : ''
  /** As it was heard. */
  let settled = ''
  let unsettled = ''
  let begin: Y.RelativePosition | null = null
  /** Where the unsettled words begin and end. */
  let from: Y.RelativePosition | null = null
  let to: Y.RelativePosition | null = null

  /** Stays behind the letter before it, whatever is written after that. */
  const positionAt = (index: number) => Y.createRelativePositionFromTypeIndex(body, index, -1)

  function indexOf(position: Y.RelativePosition | null): number {
    const { doc } = body
    const place = position && doc && Y.createAbsolutePositionFromRelativePosition(position, doc)
    return place?.index ?? body.length
  }

  /** Leaves what the person has changed, and says whether it was as it should be. */
  function change(at: number, before: string, after: string): boolean {
    const isOurs = body.toString().startsWith(before, at)
    const edits = isOurs ? diffToEdits(before, after) : []
    const moved = edits.map((edit) => ({ ...edit, from: at + edit.from, to: at + edit.to }))
    editText(body, moved, WRITER)
    return isOurs
  }

  function settleChanged(): void {
    const start = indexOf(from)
    const found = body.toString().slice(start, indexOf(to))
    if (found === unsettled) return
    const shorter = Math.min(found.length, unsettled.length)
    const same = unsettled.slice(unsettled.length - commonSuffix(found, unsettled, shorter))
    // A word that was changed is changed as a whole.
    const left = same.slice(same.search(/\s|$/))
    settled += unsettled.slice(0, unsettled.length - left.length)
    unsettled = left
    from = positionAt(start + found.length - left.length)
  }

  return {
    show(heard: LiveTranscript): void {
      const space = heard.settled !== '' && heard.unsettled !== '' ? ' ' : ''
      const whole = gap + heard.settled + space + heard.unsettled
      if (whole === gap) return
      const isFirst = begin === null
      if (isFirst) from = positionAt(body.length)
      else settleChanged()

      const at = indexOf(from)
      const known = lengthIn(whole, settled)
      const next = whole.slice(known)
      change(at, unsettled, next)
      // What is written behind the words before doesn't belong to these.
      if (isFirst) begin = gap === '' ? from : Y.createRelativePositionFromTypeIndex(body, at)
      const settledTo = Math.max(known, gap.length + heard.settled.length)
      from = positionAt(at + settledTo - known)
      to = positionAt(at + next.length)
      settled = whole.slice(0, settledTo)
      unsettled = whole.slice(settledTo)
    },

    /**
     * Puts the final words in their place, or takes them away. Better ones may follow. False where the
     * person has changed the words, which then stay.
     */
    finish(transcript: string): boolean {
      if (!begin) return false
      const final = transcript === '' ? '' : gap + transcript
      const isWhole = change(indexOf(begin), settled + unsettled, final)
      if (isWhole) settled = final
      else change(indexOf(from), unsettled, '')
      unsettled = ''
      return isWhole
    },
  }
}

const WORD_REST = new RegExp(`^[^\\s\\p{P}${UNSPACED_SCRIPTS}]+`, 'u')

/** How much of what was heard by now are the words that were settled before it was heard better. */
function lengthIn(whole: string, settled: string): number {
  const edits = whole.startsWith(settled) ? [] : diffToEdits(settled, whole)
  const length = edits
    .filter(({ from }) => from < settled.length)
    .reduce((sum, { from, to, insert }) => sum + insert.length - (to - from), settled.length)
  // A word that had only begun is theirs as well.
  const isWithinWord = /\S$/.test(whole.slice(0, length))
  return length + (isWithinWord ? (WORD_REST.exec(whole.slice(length))?.[0].length ?? 0) : 0)
}
