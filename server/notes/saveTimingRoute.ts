import { saveTimingReportSchema } from '@fendles/core/wire/saveTiming'
import { Hono } from 'hono'
import type { ServerContext } from '../context'
import { readBody } from '../readBody'

/** Logs how long the app took to show the result of filing a new note. */
export function saveTimingRoute({ settings }: ServerContext) {
  const route = new Hono()
  route.post('/', async (c) => {
    const { outcome, phoneMs } = await readBody(c, saveTimingReportSchema)
    if (settings.log) console.log(`A new note was ${outcome} after ${phoneMs} ms`)
    return c.json({})
  })
  return route
}
