import { unfinishedEvent } from '@fendles/client/writes/events/unfinishedEvent'
import { draftStorePerLibrary } from '../draftStorePerLibrary'
import { EMPTY_EVENT } from './eventDraft'

export const eventDraftStore = draftStorePerLibrary(EMPTY_EVENT, unfinishedEvent)
