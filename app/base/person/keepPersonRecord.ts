import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { type Person, personSchema } from '@fendles/core/wire/person'
import { QueryObserver } from '@tanstack/react-query'
import { appLog } from '../frame/appLog'
import { readFact, writeFact } from '../library/libraryFacts'
import { queryClient } from '../library/queryClient'
import { meQuery } from './personRecord'

const FACT = 'person_record'

/** Keeps the person's settings in their library, so that an app without a network knows them too. */
export function keepPersonRecord(library: LibraryClient, cache = queryClient): () => void {
  let isOver = false
  const failed = (error: unknown) => appLog.warn('settings.keep_record', { cause: String(error) })

  async function recall(): Promise<void> {
    const stored = personSchema.safeParse(JSON.parse((await readFact(FACT, library)) ?? 'null'))
    if (isOver || !stored.success) return
    // As old as can be, so that the server is asked all the same.
    const age = { updatedAt: 0 }
    cache.setQueryData<Person>(meQuery.queryKey, (known) => known ?? stored.data, age)
  }
  recall().catch(failed)

  let kept: Person | undefined
  const stop = new QueryObserver(cache, meQuery).subscribe(({ data, dataUpdatedAt }) => {
    // Whoever has yet to answer about AI is asked by the server's word alone: offline they can't.
    const isNews = data !== kept && dataUpdatedAt > 0 && data?.thirdPartyAiConsent
    if (!isNews) return
    kept = data
    writeFact(FACT, JSON.stringify(data), library).catch(failed)
  })
  return () => {
    isOver = true
    stop()
  }
}
