import { buildWeb, RELEASE_BUILD } from './buildWeb'

buildWeb(RELEASE_BUILD)
process.env.FENDLES_SAMPLE ??= '1'
await import('../server/main')
