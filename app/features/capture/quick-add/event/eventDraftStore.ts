import { unfinishedEventStore } from '@fendles/client/writes/events/unfinishedEventStore'
import { draftStorePerLibrary } from '../draftStorePerLibrary'
import { EMPTY_EVENT } from './eventDraft'

export const eventDraftStore = draftStorePerLibrary(EMPTY_EVENT, unfinishedEventStore)
