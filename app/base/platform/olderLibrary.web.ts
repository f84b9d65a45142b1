import type { OlderLibrary } from '@fendles/client/library/older/olderLibrary'
import type { OlderFacts } from './deviceFacts'

// Builds before the first release only ran on phones.
export const olderLibrary: OlderLibrary | null = null
export const olderFacts: OlderFacts | undefined = undefined
