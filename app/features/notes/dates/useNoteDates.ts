import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useClient } from '@fendles/app/base/library/useClient'
import type { DateHighlight } from '@fendles/core/dates/phrases/detectDateSpans'
import type { WordDecoration } from '@fendles/core/editor-messages/phoneMessages'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useState } from 'react'
import { askForDate } from './askForDate'
import { datesInNote } from './datesInNote'

export function useNoteDates(
  noteId: NoteId,
  note: { content: string; writtenAt: string } | undefined,
) {
  const client = useClient()
  const zone = useActiveTimezone()
  const [ignored, setIgnored] = useState<readonly string[]>([])
  return {
    marks: note ? marksOf(datesInNote(note, zone), ignored) : [],
    press(at: number): void {
      const onIgnore = (words: string) => setIgnored([...ignored, words])
      void askForDate(client, { noteId, at, zone, onIgnore })
    },
  }
}

function marksOf(dates: readonly DateHighlight[], ignored: readonly string[]): WordDecoration[] {
  return dates
    .filter(({ text }) => !ignored.includes(text))
    .map(({ start, end, text }, index) => ({
      look: 'date',
      id: `date-${index}`,
      from: start,
      to: end,
      value: text,
    }))
}
