import { noteTextRead } from '@fendles/client/reads/notePage'
import type { DateHighlight } from '@fendles/core/dates/phrases/detectDateSpans'
import type { WordDecoration } from '@fendles/core/editor-messages/phoneMessages'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useState } from 'react'
import { useActiveTimezone } from '../../../base/dates/useActiveTimezone'
import { useNow } from '../../../base/dates/useNow'
import { useClient } from '../../../base/library/useClient'
import { useRead } from '../../../base/library/useRead'
import { askForDate } from './askForDate'
import { datesInNote } from './datesInNote'

type Page = {
  isWriting: boolean
  /** Its words can be seen. */
  isShown: boolean
}

/** The words of a note that say when. Such a day can become that of the task around it. */
export function useNoteDates(noteId: NoteId, { isWriting, isShown }: Page) {
  const client = useClient()
  const zone = useActiveTimezone()
  const now = useNow([], { midnightIn: zone })
  // Finding them in a long note would keep its words waiting. While one writes, the marks go with
  // their words, which are ahead of the library.
  const {
    data: [note],
  } = useRead(isShown && !isWriting ? noteTextRead(noteId) : null)
  /** Words that are no date to this person. */
  const [ignored, setIgnored] = useState<readonly string[]>([])
  return {
    /** Null while nothing new is known. */
    marks: note ? marksOf(datesInNote(note.content, { now, zone }), ignored) : null,
    press(at: number): void {
      const onIgnore = (words: string) => setIgnored([...ignored, words])
      void askForDate(client, { noteId, at, zone, onIgnore })
    },
  }
}

function marksOf(dates: readonly DateHighlight[], ignored: readonly string[]): WordDecoration[] {
  return dates
    .filter(({ text }) => !ignored.includes(text))
    .map(({ start, end, text }, at) => ({ id: `date-${at}`, from: start, to: end, value: text }))
}
