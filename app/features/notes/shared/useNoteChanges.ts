import { useClient } from '@fendles/app/base/library/useClient'
import type { ChangedLineMark } from '@fendles/core/editor-messages/phoneMessages'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { ChangeMarks } from '@fendles/core/note-document/changeMarks'
import type { SharingPerson } from '@fendles/core/sharing/people'
import { useEffect, useState } from 'react'
import type * as Y from 'yjs'
import { writerColour } from '../writer'
import { followNoteChanges } from './followNoteChanges'

type OpenNote = {
  /** Null until the text has been loaded. */
  document: Y.Doc | null
  people: readonly SharingPerson[]
}

/** What others have changed in an open note since the person last saw it. */
export function useNoteChanges(noteId: NoteId, { document, people }: OpenNote) {
  const client = useClient()
  const me = client.userId
  const [marks, setMarks] = useState<ChangeMarks | null>(null)
  const owner = people.find(({ role }) => role === 'owner')?.userId ?? null
  const canOthersWrite = people.some(({ userId, role }) => userId !== me && role !== 'reader')
  useEffect(() => {
    if (!document || !canOthersWrite || me === null || owner === null) return
    return followNoteChanges(client, { noteId, document, me, owner }, setMarks)
  }, [client, noteId, document, canOthersWrite, me, owner])
  return { marks, shown: marks ? marksOf(marks) : undefined }
}

function marksOf({ lines }: ChangeMarks): ChangedLineMark[] {
  return lines.flatMap(({ line, by: [first] }) =>
    first === undefined ? [] : { line, color: writerColour(first) },
  )
}
