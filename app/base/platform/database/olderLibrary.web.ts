import type { OlderLibrary } from '@fendles/client/library/older/olderLibrary'
import type { OlderFacts } from '../device-storage/createPhoneFacts'

// Only phones have libraries from before the first release.
export const olderLibrary: OlderLibrary | null = null
export const olderFacts: OlderFacts | undefined = undefined
