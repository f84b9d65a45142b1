import { unfinishedEvent } from '@fendles/client/writes/events/unfinishedEvent'
import { keptLines } from '../keptLines'
import { EMPTY_EVENT } from './eventDraft'

export const keptEventOf = keptLines(EMPTY_EVENT, unfinishedEvent)
