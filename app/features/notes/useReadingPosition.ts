import type { NoteId } from '@fendles/core/ids/recordId'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { appLog } from '../../base/frame/appLog'
import { getReadingPosition, setReadingPosition } from './readingPosition'

/** A reload or a phone that ends the app takes no more than this of what was read last. */
const KEEP_AFTER_MS = 500

/** Where the person last was in this note; null until that is known. */
export function useReadingPosition(noteId: NoteId) {
  const [initialOffset, setInitialOffset] = useState<number | null>(null)
  const latest = useRef<number | null>(null)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)

  function keep(): void {
    clearTimeout(timer.current)
    timer.current = undefined
    if (latest.current !== null) setReadingPosition(noteId, latest.current).catch(report)
  }
  const keepLast = useEffectEvent(keep)
  useEffect(() => {
    void getReadingPosition(noteId)
      .catch((error) => {
        report(error)
        return 0
      })
      .then(setInitialOffset)
    return () => keepLast()
  }, [noteId])

  return {
    initialOffset,
    remember(offset: number) {
      if (offset === latest.current) return
      latest.current = offset
      if (timer.current === undefined) timer.current = setTimeout(keep, KEEP_AFTER_MS)
    },
  }
}

const report = (error: unknown) => appLog.warn('note.position', { cause: String(error) })
