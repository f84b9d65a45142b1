import { appLog } from '@fendles/app/base/frame/appLog'
import { readFact, writeFact } from '@fendles/app/base/library/libraryFacts'
import type { ThingId } from '@fendles/core/ids/recordId'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { parseReadingBookmark, type ReadingBookmark } from './readingBookmark'

/** While the person scrolls, the position is saved at this interval. */
const SAVE_DELAY_MS = 500

/** `bookmark` is undefined until it has been loaded, and null if there is none. */
export function useReadingBookmark(thingId: ThingId) {
  const name = `pref_reading_bookmark:${thingId}`
  const [bookmark, setBookmark] = useState<ReadingBookmark | null>()
  const latest = useRef<ReadingBookmark | null>(undefined)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)

  function save(): void {
    clearTimeout(timer.current)
    timer.current = undefined
    if (latest.current === undefined) return
    writeFact(name, latest.current ? JSON.stringify(latest.current) : '').catch(report)
  }
  const saveLast = useEffectEvent(save)
  useEffect(() => {
    void readFact(name)
      .catch(report)
      .then((text) => setBookmark(parseReadingBookmark(text ?? null)))
    return () => saveLast()
  }, [name])

  return {
    bookmark,
    remember(position: ReadingBookmark | null) {
      latest.current = position
      if (timer.current === undefined) timer.current = setTimeout(save, SAVE_DELAY_MS)
    },
  }
}

const report = (error: unknown) => appLog.warn('article.bookmark', { cause: String(error) })
