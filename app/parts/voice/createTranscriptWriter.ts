import { editText } from '@fendles/core/note-document/editText'
import type { LiveTranscript } from '@fendles/core/recordings/liveTranscript'
import { commonSuffix } from '@fendles/core/text-merge/diff/commonEnds'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import { UNSPACED_SCRIPTS } from '@fendles/core/values/unspacedScripts'
import * as Y from 'yjs'
import { WRITER } from '../editor/link/origins'

export type TranscriptWriter = ReturnType<typeof createTranscriptWriter>

/**
 * Writes a live transcript at the end of a note, as a separate paragraph. Words are "settled" once the transcription
 * service won't correct them any more. Settled words are written only once, so the person can edit them while still
 * speaking. If the person edits unsettled words, these count as settled.
 */
export function createTranscriptWriter(body: Y.Text) {
  const gap = /\S/.test(body.toString()) ? '\n\n' : ''
  /** The settled text as it was transcribed, without the person's edits. */
  let settled = ''
  let unsettled = ''
  let transcriptStart: Y.RelativePosition | null = null
  /** The start and end of the unsettled words. */
  let from: Y.RelativePosition | null = null
  let to: Y.RelativePosition | null = null

  /** A position that stays directly after the previous character, even if text is inserted there. */
  const positionAt = (index: number) => Y.createRelativePositionFromTypeIndex(body, index, -1)

  function indexOf(position: Y.RelativePosition | null): number {
    const { doc } = body
    const found = position && doc && Y.createAbsolutePositionFromRelativePosition(position, doc)
    return found?.index ?? body.length
  }

  /** Replaces `before` with `after`. If the person has changed that text, returns false instead. */
  function change(at: number, before: string, after: string): boolean {
    const isUnchanged = body.toString().startsWith(before, at)
    const edits = isUnchanged ? diffToEdits(before, after) : []
    const moved = edits.map((edit) => ({ ...edit, from: at + edit.from, to: at + edit.to }))
    editText(body, moved, WRITER)
    return isUnchanged
  }

  /** Lets the first words of the transcript replace the blank lines at the end of the note. */
  function treatBlankEndAsUnsettled(): void {
    const text = body.toString()
    const end = text.trimEnd().length
    unsettled = text.slice(end)
    from = positionAt(end)
  }

  function settleChanged(): void {
    const start = indexOf(from)
    const found = body.toString().slice(start, indexOf(to))
    if (found === unsettled) return
    const shorter = Math.min(found.length, unsettled.length)
    const same = unsettled.slice(unsettled.length - commonSuffix(found, unsettled, shorter))
    // If the person has changed part of a word, the whole word counts as changed.
    const remaining = same.slice(same.search(/\s|$/))
    settled += unsettled.slice(0, unsettled.length - remaining.length)
    unsettled = remaining
    from = positionAt(start + found.length - remaining.length)
  }

  return {
    show(liveTranscript: LiveTranscript): void {
      const space = liveTranscript.settled !== '' && liveTranscript.unsettled !== '' ? ' ' : ''
      const whole = gap + liveTranscript.settled + space + liveTranscript.unsettled
      if (whole === gap) return
      const isFirst = transcriptStart === null
      if (isFirst) treatBlankEndAsUnsettled()
      else settleChanged()

      const at = indexOf(from)
      const settledLength = lengthIn(whole, settled)
      const next = whole.slice(settledLength)
      change(at, unsettled, next)
      // Anchored to the first new character. Text added to the paragraph above then stays outside the transcript.
      if (isFirst)
        transcriptStart = gap === '' ? from : Y.createRelativePositionFromTypeIndex(body, at)
      const settledTo = Math.max(settledLength, gap.length + liveTranscript.settled.length)
      from = positionAt(at + settledTo - settledLength)
      to = positionAt(at + next.length)
      settled = whole.slice(0, settledTo)
      unsettled = whole.slice(settledTo)
    },

    /**
     * Replaces the live transcript with the final one, or removes it if `transcript` is empty. Can be called again with
     * an improved version. If the person has edited the transcript, only removes the unsettled words. Returns whether
     * the whole transcript was replaced.
     */
    finish(transcript: string): boolean {
      if (!transcriptStart) return false
      const final = transcript === '' ? '' : gap + transcript
      const isWhole = change(indexOf(transcriptStart), settled + unsettled, final)
      if (isWhole) settled = final
      else change(indexOf(from), unsettled, '')
      unsettled = ''
      return isWhole
    },
  }
}

const WORD_REST = new RegExp(`^[^\\s\\p{P}${UNSPACED_SCRIPTS}]+`, 'u')

/**
 * The length of the settled text at the start of `whole`. That text can differ from `settled`,
 * because the transcription service may still correct words that the person has edited.
 */
function lengthIn(whole: string, settled: string): number {
  const edits = whole.startsWith(settled) ? [] : diffToEdits(settled, whole)
  const length = edits
    .filter(({ from }) => from < settled.length)
    .reduce((sum, { from, to, insert }) => sum + insert.length - (to - from), settled.length)
  // If the settled text ended inside a word, the rest of that word belongs to it.
  const isWithinWord = /\S$/.test(whole.slice(0, length))
  return length + (isWithinWord ? (WORD_REST.exec(whole.slice(length))?.[0].length ?? 0) : 0)
}
