import { NO_TRANSCRIBER_ERROR } from '@fendles/core/wire/liveTranscription'
import { z } from 'zod'

const refusal = z.object({ body: z.object({ error: z.literal(NO_TRANSCRIBER_ERROR) }) })

/** Whether no words came because the server has nobody who could write them down. */
export const isWithoutTranscriber = (failure: unknown) => refusal.safeParse(failure).success
