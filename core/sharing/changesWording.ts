import type { AccountId } from '../ids/recordId'
import type { ChangeMarks } from '../note-document/changeMarks'
import { count } from '../wording/count'
import { SEPARATOR } from '../wording/typography'
import { firstNameOf, namesWording } from './sharingWording'

type Known = {
  names: ReadonlyMap<AccountId, string | null>
  /** When they last changed the note, in words. */
  time: string | null
}

/** What others changed since the person last saw the note. Null when nothing did. */
export function changesWording(marks: ChangeMarks, { names, time }: Known): string | null {
  const { lines, removedLines } = marks
  const who = namesWording(whoChanged(marks).map((id) => firstNameOf(names.get(id))))
  const at = time ? SEPARATOR + time : ''
  if (lines.length === 0 && removedLines === 0) return null
  if (lines.length === 0) return `${who} removed ${count(removedLines, 'line')}${at}`
  const removed = removedLines > 0 ? `, ${removedLines} removed` : ''
  return `${who} changed ${count(lines.length, 'line')}${removed}${at}`
}

export function whoChanged({ lines, removedBy }: ChangeMarks): AccountId[] {
  return [...new Set([...lines.flatMap(({ by }) => by), ...removedBy])]
}
