import { deviceFiles } from '../platform/deviceFiles'
import { olderFacts } from '../platform/olderLibrary'
import { createDeviceStore } from './deviceFacts'
import { createDeviceFactsFile } from './deviceFactsFile'

/** What this phone remembers, whoever is signed in. */
export const deviceStore = createDeviceStore(createDeviceFactsFile(deviceFiles), olderFacts)
