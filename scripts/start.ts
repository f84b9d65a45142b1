import { buildWeb, RELEASE_BUILD, SAMPLE_BUILD } from './buildWeb'

process.env.FENDLES_SAMPLE ??= '1'
buildWeb(process.env.FENDLES_SAMPLE === '1' ? SAMPLE_BUILD : RELEASE_BUILD)
await import('../server/main')
