import { olderFacts } from '../database/olderLibrary'
import { createPhoneFacts } from './createPhoneFacts'
import { deviceFiles } from './deviceFiles'
import { createPhoneFactsFile } from './phoneFactsFile'

/** Facts about this phone, regardless of who is signed in. */
export const phoneFacts = createPhoneFacts(createPhoneFactsFile(deviceFiles), olderFacts)
