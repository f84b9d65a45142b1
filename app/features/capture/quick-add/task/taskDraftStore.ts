import { unfinishedTask } from '@fendles/client/writes/notes/unfinishedTask'
import { draftStorePerLibrary } from '../draftStorePerLibrary'
import { EMPTY_DRAFT } from './taskDraft'

export const taskDraftStore = draftStorePerLibrary(EMPTY_DRAFT, unfinishedTask)
