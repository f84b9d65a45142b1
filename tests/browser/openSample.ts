import type { Page } from 'playwright-core'
import { makeSampleLibrary } from '../../server/sample/sampleLibrary'
import { oneTimeAddress } from './oneTimeAddress'
import { useServerOfTry } from './serverOfTry'
import { openHomeOf } from './sharePhones'

/** Starts a server for this test file, and returns a function that opens the sample library. */
export function useSample() {
  const serverOfTry = useServerOfTry()

  return async (): Promise<Page> => {
    const server = serverOfTry()
    const { id: personId } = await makeSampleLibrary(server)
    return openHomeOf(oneTimeAddress(server, personId))
  }
}
