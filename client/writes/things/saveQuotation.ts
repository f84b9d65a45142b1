// Nothing uses this yet.

import type { ThingId } from '@fendles/core/ids/recordId'
import { makeNote } from '../notes/makeNote'
import type { WriteContext } from '../runWrite'
import { liveThing } from './liveThing'
import { writeLink } from './thingLinks'
import { ThingRuleError } from './thingRuleError'

type Quotation = {
  thingId: ThingId
  quote: string
  sourceUrl: string | null
}

export async function saveQuotation(
  ctx: WriteContext,
  { thingId, quote, sourceUrl }: Quotation,
): Promise<string> {
  const { name } = await liveThing(ctx.tx, thingId)
  if (quote.trim() === '') throw new ThingRuleError('Select some words from the saved text first.')
  const quoted = quote.split(/\r?\n/).map((line) => `> ${line}`)
  const lines = sourceUrl === null ? quoted : [...quoted, '', sourceUrl]
  const { id } = await makeNote(ctx, { title: `From ${name}`, content: lines.join('\n') })
  await writeLink(ctx, { noteId: id, thingId })
  return id
}
