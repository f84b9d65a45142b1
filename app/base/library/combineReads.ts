import type { ReadResult } from './useRead'

type ReadState = Omit<ReadResult<unknown>, 'data'>

export function combineReads(...reads: ReadState[]): ReadState {
  return {
    isFetched: reads.every(({ isFetched }) => isFetched),
    isError: reads.some(({ isError }) => isError),
    refetch() {
      for (const { refetch } of reads) refetch()
    },
  }
}
