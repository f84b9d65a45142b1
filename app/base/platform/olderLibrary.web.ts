import type { OlderLibrary } from '@fendles/client/library/older/olderLibrary'
import type { OlderFacts } from './deviceFacts'

// The builds that kept it ran on phones alone.
export const olderLibrary: OlderLibrary | null = null
export const olderFacts: OlderFacts | undefined = undefined
