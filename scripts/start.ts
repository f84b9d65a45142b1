import { buildWeb, RELEASE_BUILD } from './buildWeb'

buildWeb(RELEASE_BUILD)
await import('../server/main')
