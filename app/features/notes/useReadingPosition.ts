import { type ReadingPlace, readingPlaceSchema } from '@fendles/core/editor-messages/readingPlace'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { appLog } from '../../base/frame/appLog'
import { readFact, writeFact } from '../../base/library/libraryFacts'

/** How often the position is saved while the person scrolls. */
const SAVE_DELAY_MS = 500

type Scrolled = { offset: number; place: ReadingPlace }

/** `initialPlace` is undefined until the last position has been loaded, and null if there is none. */
export function useReadingPosition(noteId: NoteId) {
  const [initialPlace, setInitialPlace] = useState<ReadingPlace | null | undefined>()
  const latest = useRef<Scrolled | null>(null)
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
        return null
      })
      .then(setInitialPlace)
    return () => saveLatest()
  }, [noteId])

  return {
    initialPlace,
    remember(scrolled: Scrolled) {
      if (scrolled.offset === latest.current?.offset) return
      latest.current = scrolled
      if (timer.current === undefined) timer.current = setTimeout(save, SAVE_DELAY_MS)
    },
  }
}

const report = (error: unknown) => appLog.warn('note.position', { cause: String(error) })

/** Positions closer to the top, in points, aren't restored. */
const MIN_RESTORE_OFFSET = 120

const readingPositionKey = (noteId: NoteId) => `pref_reading_position:${noteId}`

/** Ignores the scroll offsets that earlier versions of the app stored. */
async function getReadingPosition(noteId: NoteId): Promise<ReadingPlace | null> {
  const stored = await readFact(readingPositionKey(noteId))
  return stored ? (readingPlaceSchema.safeParse(JSON.parse(stored)).data ?? null) : null
}

async function setReadingPosition(noteId: NoteId, { offset, place }: Scrolled): Promise<void> {
  const stored = offset >= MIN_RESTORE_OFFSET ? JSON.stringify(place) : ''
  await writeFact(readingPositionKey(noteId), stored)
}
