import { createDeviceStore } from './deviceFacts'
import { createDeviceFactsFile } from './deviceFactsFile'
import { deviceFiles } from './deviceFiles'
import { olderFacts } from './olderLibrary'

/** Facts about this phone, regardless of who is signed in. */
export const deviceStore = createDeviceStore(createDeviceFactsFile(deviceFiles), olderFacts)
