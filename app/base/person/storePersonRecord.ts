import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { type Person, personSchema } from '@fendles/core/wire/person'
import { QueryObserver } from '@tanstack/react-query'
import { appLog } from '../frame/appLog'
import { readFact, writeFact } from '../library/libraryFacts'
import { queryClient } from '../library/queryClient'
import { meQuery } from './personRecord'

const FACT = 'person_record'

/** Stores the person's settings in their library, so that they are available offline. */
export function storePersonRecord(library: LibraryClient, cache = queryClient): () => void {
  let isOver = false
  void recallPersonRecord(library, cache, () => isOver)

  let lastStored: Person | undefined
  const stop = new QueryObserver(cache, meQuery).subscribe(({ data, dataUpdatedAt }) => {
    // Store nothing until the person has answered the question about AI. If the stored settings had
    // no answer, the app would ask the question even offline, when it can't save the answer.
    const isNews = data !== lastStored && dataUpdatedAt > 0 && data?.thirdPartyAiConsent
    if (!isNews) return
    lastStored = data
    writeFact(FACT, JSON.stringify(data), library).catch(failed)
  })
  return () => {
    isOver = true
    stop()
  }
}

/** Uses the stored settings until the server has answered. */
export async function recallPersonRecord(
  library: LibraryClient,
  cache = queryClient,
  isOver = () => false,
): Promise<void> {
  try {
    const stored = personSchema.safeParse(JSON.parse((await readFact(FACT, library)) ?? 'null'))
    if (isOver() || !stored.success) return
    // The oldest possible time, so that the server is asked anyway.
    const age = { updatedAt: 0 }
    cache.setQueryData<Person>(meQuery.queryKey, (current) => current ?? stored.data, age)
  } catch (error) {
    failed(error)
  }
}

const failed = (error: unknown) => appLog.warn('settings.keep_record', { cause: String(error) })
