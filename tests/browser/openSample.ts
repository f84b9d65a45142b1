import type { Page } from 'playwright-core'
import { afterAll } from 'vitest'
import { ensureSampleLibrary } from '../../server/sample/sampleLibrary'
import { useFreshServer } from './freshServer'
import { oneTimeAddress } from './oneTimeAddress'
import { openHomeOf, stopFreePhones } from './sharePhones'

export function useSample() {
  const getServer = useFreshServer()
  afterAll(stopFreePhones)

  return async (): Promise<Page> => {
    const server = getServer()
    const { id: personId } = await ensureSampleLibrary(server)
    return openHomeOf(oneTimeAddress(server, personId))
  }
}
