import { createDeviceStore } from './deviceFacts'
import { createDeviceFactsFile } from './deviceFactsFile'
import { deviceFiles } from './deviceFiles'
import { olderFacts } from './olderLibrary'

/** What this phone remembers, whoever is signed in. */
export const deviceStore = createDeviceStore(createDeviceFactsFile(deviceFiles), olderFacts)
