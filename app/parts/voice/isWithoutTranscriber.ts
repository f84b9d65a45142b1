import { NO_TRANSCRIBER_ERROR } from '@fendles/core/wire/liveTranscription'
import { z } from 'zod'

const refusal = z.object({ body: z.object({ error: z.literal(NO_TRANSCRIBER_ERROR) }) })

export const isWithoutTranscriber = (failure: unknown) => refusal.safeParse(failure).success
