import { allHeard, type LiveTranscript } from '@fendles/core/recordings/liveTranscript'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import * as Y from 'yjs'
import { WRITER } from '../editor/link/origins'
import { writeEdits } from '../editor/link/writeEdits'

export type TranscriptWriter = ReturnType<typeof createTranscriptWriter>

/**
 * Writes what somebody says at the end of a note, as a paragraph of its own. Words that are settled
 * are written once: the person may change them while they go on speaking.
 */
export function createTranscriptWriter(body: Y.Text) {
  const gap = /\S/.test(body.toString()) ? '\n\n' : ''
  let settled = ''
  let unsettled = ''
  let begin: Y.RelativePosition | null = null
  /** Of the settled words. */
  let end: Y.RelativePosition | null = null

  /** Stays behind the letter before it, whatever is written after that. */
  const positionAt = (index: number) => Y.createRelativePositionFromTypeIndex(body, index, -1)

  function indexOf(position: Y.RelativePosition): number {
    const { doc } = body
    return (
      (doc && Y.createAbsolutePositionFromRelativePosition(position, doc)?.index) ?? body.length
    )
  }

  /** Leaves what the person has changed, and says whether it was as it should be. */
  function change(at: number, before: string, after: string): boolean {
    const isOurs = body.toString().startsWith(before, at)
    const edits = isOurs ? diffToEdits(before, after) : []
    const moved = edits.map(({ from, to, insert }) => ({ from: at + from, to: at + to, insert }))
    writeEdits(body, moved, WRITER)
    return isOurs
  }

  return {
    show(heard: LiveTranscript): void {
      if (allHeard(heard) === '') return
      begin ??= positionAt(body.length)
      const at = end ? indexOf(end) : body.length
      const nextSettled = gap + heard.settled
      const news = nextSettled.slice(settled.length)
      const space = heard.settled !== '' && heard.unsettled !== '' ? ' ' : ''
      const nextUnsettled = space + heard.unsettled
      if (!change(at, unsettled, news + nextUnsettled)) change(at, '', news + nextUnsettled)
      end = positionAt(at + news.length)
      settled = nextSettled
      unsettled = nextUnsettled
    },

    /** Puts the final words in their place, or takes them away. Better ones may follow. */
    finish(transcript: string): void {
      if (!begin || !end) return
      const final = transcript === '' ? '' : gap + transcript
      const isWhole = change(indexOf(begin), settled + unsettled, final)
      if (isWhole) settled = final
      else change(indexOf(end), unsettled, '')
      unsettled = ''
    },
  }
}
