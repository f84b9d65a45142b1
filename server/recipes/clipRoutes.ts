import { idFrom, type ThingId } from '@fendles/core/ids/recordId'
import { liveRecordsOf } from '@fendles/core/recipes/records/liveRecords'
import { things } from '@fendles/core/schema/things'
import { paths } from '@fendles/core/wire/paths'
import type { StepClip } from '@fendles/core/wire/stepClip'
import { Hono } from 'hono'
import type { ServerContext } from '../context'
import { fileAddress } from '../files/fileAddresses'
import type { SignedInEnv } from '../people/signedIn'
import { accountRows } from '../storage/accountRows'
import { recipeRecords } from './recipeRecords'

/** Tells devices which part of a note's video shows a step of a recipe, and where to load the video. */
export function clipRoutes(context: ServerContext) {
  const { db, files } = context
  const routes = new Hono<SignedInEnv>()

  routes.get(paths.recipe.clip(':id', ':revision', ':step'), async (c) => {
    const recipeId = idFrom<ThingId>(c.req.param('id') ?? '')
    const [revisionId = '', stepId = ''] = [c.req.param('revision'), c.req.param('step')]
    const account = c.get('userId')
    const rows = accountRows(db, account)
    const refused = (status: 'not_found' | 'recipe_changed' | 'no_verified_range') =>
      c.json({ status }, 404)

    const recipe = rows.find(things, recipeId)
    if (!recipe || recipe.deleted_at !== null) return refused('not_found')
    const versions = liveRecordsOf(recipeRecords(rows, recipeId), 'source_revision')
    const version = versions.find(({ id }) => id === revisionId)
    if (!version) return refused('recipe_changed')
    // Only recipes in the sample library have steps with a video, because the server can't watch videos.
    const video = version.content.steps.find(({ id }) => id === stepId)?.video
    const file = video && files.find(account, video.mediaId)
    const isInNote = file && files.ofNote(account, file.noteId).some(({ id }) => id === file.id)
    if (!isInNote || !file.received) return refused('no_verified_range')

    const { startSeconds, endSeconds } = video
    const { sha256, byteSize } = file.received
    return c.json({
      status: 'ready',
      noteId: file.noteId,
      recipeId,
      revisionId,
      stepId,
      sessionId: c.req.query('sessionId') ?? null,
      mediaId: file.id,
      version: sha256,
      headers: { 'If-Match': sha256 },
      durationSeconds: Math.max(endSeconds, file.announced?.durationSec ?? 0),
      byteSize,
      mime: file.mime,
      url: await fileAddress(context, c, { file, use: 'read' }),
      browserPath: null,
      startSeconds,
      endSeconds,
      verification: 'source',
      evidence: '',
      captions: [],
    } satisfies StepClip)
  })
  return routes
}
