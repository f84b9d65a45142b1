import type { NoteId } from '@fendles/core/ids/recordId'
import { useEffect, useRef, useState } from 'react'
import { appLog } from '../../base/frame/appLog'
import { getReadingPosition, setReadingPosition } from './readingPosition'

/** Where the person last was in this note; null until that is known. */
export function useReadingPosition(noteId: NoteId) {
  const [initialOffset, setInitialOffset] = useState<number | null>(null)
  const latest = useRef<number | null>(null)

  useEffect(() => {
    const report = (error: unknown) => appLog.warn('note.position', { cause: String(error) })
    void getReadingPosition(noteId)
      .catch((error) => {
        report(error)
        return 0
      })
      .then(setInitialOffset)
    return () => {
      if (latest.current !== null) setReadingPosition(noteId, latest.current).catch(report)
    }
  }, [noteId])

  return {
    initialOffset,
    remember(offset: number) {
      latest.current = offset
    },
  }
}
