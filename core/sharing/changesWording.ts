import type { AccountId } from '../ids/recordId'
import { type ChangeMarks, whoChangedLines } from '../note-document/changeMarks'
import { count } from '../wording/count'
import { SEPARATOR } from '../wording/typography'
import { wordList } from '../wording/wordList'
import { firstNameOf, namesWording } from './sharingWording'

type Details = {
  names: ReadonlyMap<AccountId, string | null>
  /** When others last changed the note, as text. */
  time: string | null
}

/** What others changed since the person last looked at the note. Null if nothing. */
export function changesWording(marks: ChangeMarks, { names, time }: Details): string | null {
  const { lines, removedLines, titleBy } = marks
  const who = namesWording(whoChanged(marks).map((id) => firstNameOf(names.get(id))))
  const when = time ? SEPARATOR + time : ''
  const changed = [
    ...(titleBy.length > 0 ? ['the title'] : []),
    ...(lines.length > 0 ? [count(lines.length, 'line')] : []),
  ]
  if (changed.length === 0) {
    return removedLines > 0 ? `${who} removed ${count(removedLines, 'line')}${when}` : null
  }
  // "2 lines, 1 removed", but "the title, 1 line removed".
  const removedCount = lines.length > 0 ? removedLines : count(removedLines, 'line')
  const removed = removedLines > 0 ? `, ${removedCount} removed` : ''
  return `${who} changed ${wordList(changed)}${removed}${when}`
}

export function whoChanged(marks: ChangeMarks): AccountId[] {
  return [...new Set([...marks.titleBy, ...whoChangedLines(marks)])]
}
