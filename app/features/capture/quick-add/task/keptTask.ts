import { unfinishedTask } from '@fendles/client/writes/notes/unfinishedTask'
import { keptLines } from '../keptLines'
import { EMPTY_DRAFT } from './taskDraft'

export const keptTaskOf = keptLines(EMPTY_DRAFT, unfinishedTask)
