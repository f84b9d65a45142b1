import type { ReadResult } from './useRead'

type ReadState = Omit<ReadResult<unknown>, 'data'>

/** Combines the loading states of several reads. */
export function combineReads(...reads: ReadState[]): ReadState {
  return {
    isFetched: reads.every(({ isFetched }) => isFetched),
    isError: reads.some(({ isError }) => isError),
    refetch() {
      for (const { refetch } of reads) refetch()
    },
  }
}
