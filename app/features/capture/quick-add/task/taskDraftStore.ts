import { unfinishedTaskStore } from '@fendles/client/writes/notes/unfinishedTaskStore'
import { draftStorePerLibrary } from '../draftStorePerLibrary'
import { EMPTY_DRAFT } from './taskDraft'

export const taskDraftStore = draftStorePerLibrary(EMPTY_DRAFT, unfinishedTaskStore)
