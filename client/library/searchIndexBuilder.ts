import { isoNow } from '@fendles/core/dates/rowTime'
import { notes } from '@fendles/core/schema/notes'
import { createCompleteness } from '../database/completeness'
import { buildNamesIndex, buildSearchIndex, isSearchIndexBuilt } from '../database/searchIndex'
import type { LibrarySession, LibraryWorker } from '../sync/libraryWorker'
import type { StatusStore } from './statusStore'

export function createSearchIndexBuilder(
  { db, onError, signal }: LibrarySession,
  status: Pick<StatusStore, 'set'>,
): LibraryWorker {
  const completeness = createCompleteness(db)
  let stopListening = () => {}
  let building: Promise<void> | null = null

  async function build(): Promise<void> {
    try {
      await buildNamesIndex(db)
      if (!(await isSearchIndexBuilt(db))) {
        status.set({ searchIndex: 'building' })
        await buildSearchIndex(db, isoNow(), signal)
        if (signal.aborted) return
      }
      status.set({ searchIndex: 'ready' })
      stopListening()
    } catch (error) {
      status.set({ searchIndex: 'not_built' })
      onError('search index', error)
    }
  }

  function buildWhenComplete(): void {
    if (building || !completeness.isComplete([notes.name])) return
    building = build().finally(() => {
      building = null
    })
  }

  return {
    start(): void {
      stopListening = completeness.subscribe(buildWhenComplete)
      buildWhenComplete()
    },

    async stop(): Promise<void> {
      stopListening()
      await building
    },
  }
}
