import { olderFacts } from '../database/olderLibrary'
import { createDeviceStore } from './deviceFacts'
import { createDeviceFactsFile } from './deviceFactsFile'
import { deviceFiles } from './deviceFiles'

/** Facts about this phone, regardless of who is signed in. */
export const deviceStore = createDeviceStore(createDeviceFactsFile(deviceFiles), olderFacts)
