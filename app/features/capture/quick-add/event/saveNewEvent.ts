import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { requestCalendarRead } from '@fendles/client/phone-calendar/requestCalendarRead'
import { createEvent, type NewEvent } from '@fendles/client/writes/events/createEvent'
import type { WriteContext } from '@fendles/client/writes/runWrite'
import { eventDraftStore } from './eventDraftStore'

export async function saveNewEvent(client: LibraryClient, event: NewEvent): Promise<void> {
  await client.write(async (ctx: WriteContext) => {
    await createEvent(ctx, event)
    await eventDraftStore(client).removeStored(ctx)
  })
  if (event.calendarId) void requestCalendarRead('edit')
}
