import type { NoteId } from '@fendles/core/ids/recordId'
import { namedThingAfter } from '@fendles/core/named-things/namedThingAfter'
import { namedThingNoteText } from '@fendles/core/named-things/usableLink'
import { named_things, thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { isSameValue } from '@fendles/core/values/isSameValue'
import type { namedThingVerdictOpPayloadSchema } from '@fendles/core/wire/namedThings'
import type { z } from 'zod'
import { readOnce } from '../../reads/makeRead'
import { type NamedThing, namedThingOf, namedThingsRead } from '../../reads/things/namedThings'
import { makeNote } from '../notes/makeNote'
import { ChangedSinceError, NotePageRuleError } from '../notes/notePageRuleError'
import type { WriteContext } from '../runWrite'

type Verdict = z.infer<typeof namedThingVerdictOpPayloadSchema>

type Judgement = Pick<NamedThing, 'verdict' | 'verdictUrl' | 'rejectedUrls'>

type NamedThingChange = {
  namedThingId: string
  before: Judgement
  after: Judgement
  /** The web page that the person decided about. */
  url?: string
  /** The id of the link between note and saved thing, if that was removed too. */
  thingLinkId?: string
}

/** Records whether the web page suggested for a named thing is the right one. */
export function judgeNamedThing(
  ctx: WriteContext,
  {
    namedThingId,
    ...verdict
  }: { namedThingId: string; verdict: 'confirmed' | 'rejected'; url: string },
): Promise<NamedThingChange> {
  return judge(ctx, namedThingId, verdict)
}

/**
 * Removes a named thing from its note's cards, but not from the text. If it has a `thingId`, this
 * also removes the note's other named things with that id and the note's link to the saved thing.
 */
export async function removeNamedThing(
  ctx: WriteContext,
  namedThingId: string,
): Promise<NamedThingChange[]> {
  const { named } = await findNamedThing(ctx, namedThingId)
  const changes: NamedThingChange[] = []
  for (const { id, match } of [named, ...(await otherMentions(ctx, named))]) {
    const url = match?.url?.trim() || undefined
    const change = await judge(ctx, id, { verdict: 'removed', url })
    // Without the `url`, an undo leaves the rejected pages as they are.
    changes.push({ ...change, url: undefined, thingLinkId: await dropThingLink(ctx, named) })
  }
  return changes
}

export async function undoRemoveNamedThing(
  ctx: WriteContext,
  changes: readonly NamedThingChange[],
): Promise<void> {
  for (const change of changes) await undoNamedThingChange(ctx, change)
}

export async function undoNamedThingChange(
  ctx: WriteContext,
  { namedThingId, before, after, url, thingLinkId }: NamedThingChange,
): Promise<void> {
  const { row, named } = await findNamedThing(ctx, namedThingId)
  if (!isSameValue(judgementOf(named), after)) throw new ChangedSinceError()
  const verdict = verdictToRestore(before, url)
  await ctx.update(named_things, namedThingId, {
    ...namedThingAfter(row, verdict),
    verdict: before.verdict,
    verdict_url: before.verdictUrl,
    rejected_urls: before.rejectedUrls,
    updated_at: ctx.now,
  })
  if (thingLinkId) {
    await ctx.update(thingLinks, thingLinkId, { deleted_at: null, updated_at: ctx.now })
  }
  await queueVerdict(ctx, namedThingId, verdict)
}

export async function saveNamedThingAsNote(
  ctx: WriteContext,
  namedThingId: string,
): Promise<NoteId> {
  const { named } = await findNamedThing(ctx, namedThingId)
  return (await makeNote(ctx, { content: namedThingNoteText(named) })).id
}

async function judge(
  ctx: WriteContext,
  namedThingId: string,
  verdict: Verdict,
): Promise<NamedThingChange> {
  const { row, named } = await findNamedThing(ctx, namedThingId)
  const changes = { ...namedThingAfter(row, verdict), updated_at: ctx.now }
  await ctx.update(named_things, namedThingId, changes)
  await queueVerdict(ctx, namedThingId, verdict)
  const after = judgementOf((await findNamedThing(ctx, namedThingId)).named)
  return { namedThingId, before: judgementOf(named), after, url: verdict.url }
}

async function otherMentions(
  { tx }: WriteContext,
  { id, noteId, thingId }: NamedThing,
): Promise<NamedThing[]> {
  if (thingId === null) return []
  return (await readOnce(tx, namedThingsRead(noteId)))
    .flatMap((row) => namedThingOf(row) ?? [])
    .filter((one) => one.id !== id && one.thingId === thingId && one.verdict !== 'removed')
}

/**
 * Queues no operation for the link, because the server deletes it too when it receives the verdict
 * "removed".
 */
async function dropThingLink(
  ctx: WriteContext,
  { noteId, thingId }: NamedThing,
): Promise<string | undefined> {
  if (thingId === null) return undefined
  const id = pairId(noteId, thingId)
  const isThere = Sql`SELECT 1 FROM item_entities WHERE id = ? AND deleted_at IS NULL`
  if (!(await ctx.tx.get(isThere, [id]))) return undefined
  await ctx.update(thingLinks, id, { deleted_at: ctx.now, updated_at: ctx.now })
  return id
}

function verdictToRestore({ verdict, verdictUrl }: Judgement, url: string | undefined): Verdict {
  if (verdict === null) return { verdict: 'cleared', url }
  if (verdict === 'removed') return { verdict, url: verdictUrl ?? undefined }
  const judged = verdictUrl ?? url
  return judged === undefined ? { verdict: 'cleared' } : { verdict, url: judged }
}

function queueVerdict(ctx: WriteContext, entityId: string, payload: Verdict) {
  return ctx.queue({ entity: 'named_thing_verdict', entityId, op: 'upsert', payload })
}

function judgementOf({ verdict, verdictUrl, rejectedUrls }: NamedThing): Judgement {
  return { verdict, verdictUrl, rejectedUrls }
}

async function findNamedThing({ tx }: WriteContext, id: string) {
  const row = await tx.get<StoredRow<typeof named_things>>(
    Sql`SELECT * FROM named_things WHERE id = ? AND deleted_at IS NULL`,
    [id],
  )
  const named = row && namedThingOf(row)
  if (named) return { row, named }
  throw new NotePageRuleError('This is no longer in the note.')
}
