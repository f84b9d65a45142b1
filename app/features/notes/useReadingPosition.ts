import type { NoteId } from '@fendles/core/ids/recordId'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { appLog } from '../../base/frame/appLog'
import { getPref, setPref } from '../../base/preferences/preferences'

/** How often the position is saved while the person scrolls. */
const SAVE_DELAY_MS = 500

/** `initialOffset` is null until the last position has been loaded. */
export function useReadingPosition(noteId: NoteId) {
  const [initialOffset, setInitialOffset] = useState<number | null>(null)
  const latest = useRef<number | null>(null)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)

  function save(): void {
    clearTimeout(timer.current)
    timer.current = undefined
    if (latest.current !== null) setReadingPosition(noteId, latest.current).catch(report)
  }
  const saveLatest = useEffectEvent(save)
  useEffect(() => {
    void getReadingPosition(noteId)
      .catch((error) => {
        report(error)
        return 0
      })
      .then(setInitialOffset)
    return () => saveLatest()
  }, [noteId])

  return {
    initialOffset,
    remember(offset: number) {
      if (offset === latest.current) return
      latest.current = offset
      if (timer.current === undefined) timer.current = setTimeout(save, SAVE_DELAY_MS)
    },
  }
}

const report = (error: unknown) => appLog.warn('note.position', { cause: String(error) })

/** Positions closer to the top aren't restored. */
const MIN_RESTORE_OFFSET = 120

const readingPositionKey = (noteId: NoteId) => `pref_reading_position:${noteId}`

/** In points from the top of the note. */
async function getReadingPosition(noteId: NoteId): Promise<number> {
  const offset = Number(await getPref(readingPositionKey(noteId)))
  return offset >= MIN_RESTORE_OFFSET ? offset : 0
}

async function setReadingPosition(noteId: NoteId, offset: number): Promise<void> {
  const stored = offset >= MIN_RESTORE_OFFSET ? String(Math.round(offset)) : ''
  await setPref(readingPositionKey(noteId), stored)
}
