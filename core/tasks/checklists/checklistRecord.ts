import type * as Y from 'yjs'
import { z } from 'zod'
import { parseChecklists } from './checklists'
import { keyedChecklist } from './keyedChecklist'
import { type LineChars, lineCharsOf } from './lineChars'

/**
 * The checklists in one version of a note. Each list and line is identified by `char`, the
 * permanent id of one of its characters.
 */
export type ChecklistRecord = { title: string; lists: RecordedList[]; lines: RecordedLine[] }

type RecordedList = { char: string | null; heading: string | null; name: string }

/** `list` is the `char` of the list that the line belongs to. */
export type RecordedLine = { char: string; words: string; ticked: boolean; list: string | null }

export function checklistRecordOf(documentText: Y.Text, title?: string | null): ChecklistRecord {
  return checklistRecordFrom(documentText.toString(), title, lineCharsOf(documentText))
}

export function checklistRecordFrom(
  text: string,
  title: string | null | undefined,
  chars: LineChars,
): ChecklistRecord {
  const record: ChecklistRecord = { title: title ?? '', lists: [], lines: [] }
  for (const checklist of parseChecklists(text, title)) {
    const { heading, name, lines, listKey } = keyedChecklist(checklist, text, chars)
    record.lists.push({ char: listKey, heading: heading?.words ?? null, name })

    for (const { line, key } of lines) {
      if (key === null) continue
      record.lines.push({ char: key, words: line.words, ticked: line.ticked, list: listKey })
    }
  }
  return record
}

const packedSchema = z.object({
  t: z.string(),
  /** `char`, `words`, 1 if ticked, and the index of the line's list in `s` (or -1). */
  l: z.array(z.tuple([z.string(), z.string(), z.number(), z.number()])),
  /** `char`, `heading` and `name`. */
  s: z.array(z.tuple([z.string().nullable(), z.string().nullable(), z.string()])),
})

type PackedChecklistRecord = z.infer<typeof packedSchema>

export function packChecklistRecord({
  title,
  lists,
  lines,
}: ChecklistRecord): PackedChecklistRecord {
  const listChars = lists.map(({ char }) => char)
  return {
    t: title,
    l: lines.map(({ char, words, ticked, list }) => [
      char,
      words,
      ticked ? 1 : 0,
      listChars.indexOf(list),
    ]),
    s: lists.map(({ char, heading, name }) => [char, heading, name]),
  }
}

export function unpackChecklistRecord(value: unknown): ChecklistRecord | null {
  const packed = packedSchema.safeParse(value).data
  if (!packed) return null
  const lists = packed.s.map(([char, heading, name]) => ({ char, heading, name }))
  const lines = packed.l.map(([char, words, tick, list]) => ({
    char,
    words,
    ticked: tick === 1,
    list: lists[list]?.char ?? null,
  }))
  return { title: packed.t, lists, lines }
}
