import { updateAiPrefsRequestSchema } from '@fendles/core/wire/aiPrefs'
import { paths } from '@fendles/core/wire/paths'
import {
  type Person,
  updateAutonomyRequestSchema,
  updatePersonRequestSchema,
} from '@fendles/core/wire/person'
import { Hono } from 'hono'
import type { ServerContext } from '../context'
import { readWaitingFiles } from '../files/reading/readFileText'
import { scheduleNight } from '../librarian/night/nights'
import { readBody } from '../readBody'
import { deleteAccount } from './accounts'
import { outsideServices } from './outsideServices'
import { changeSettings, type PersonSettings, readSettings } from './personSettings'
import type { SignedInEnv } from './signedIn'

export function personRoutes(context: ServerContext) {
  const { db, earlierPages, filing, recipes, sources } = context
  const routes = new Hono<SignedInEnv>()
  const services = outsideServices(context.settings)
  const personRecord = ({ timezone: _, locale: __, ...settings }: PersonSettings): Person => ({
    ...settings,
    sharing: { state: 'on', fendles: true },
    services,
  })

  routes.get(paths.me.person, (c) => c.json(personRecord(readSettings(db, c.get('userId')))))

  routes.patch(paths.me.person, async (c) => {
    const changes = await readBody(c, updatePersonRequestSchema)
    const before = readSettings(db, c.get('userId'))
    const settings = changeSettings(db, c.get('userId'), changes)
    const isAllowedNow = changes.thirdPartyAiConsent === 'allowed'
    if (isAllowedNow || settings.timezone !== before.timezone)
      scheduleNight(context, c.get('userId'))
    if (isAllowedNow) {
      filing.fileSoon(c.get('userId'))
      sources.readWaiting(c.get('userId'))
      earlierPages.readWaiting(c.get('userId'))
      recipes.readWaiting(c.get('userId'))
      readWaitingFiles(context, c.get('userId'))
    }
    return c.json(personRecord(settings))
  })

  // This server offers no preview builds of the app.
  routes.get(paths.me.testBuilds, (c) => c.json([]))

  routes.patch(paths.me.autonomy, async (c) => {
    const changes = await readBody(c, updateAutonomyRequestSchema)
    // Merging and deleting always need the person's approval, because they are hard to undo.
    const autonomy = { ...changes, merges: 'propose', deletes: 'propose' } as const
    return c.json(personRecord(changeSettings(db, c.get('userId'), { autonomy })))
  })

  routes.patch(paths.me.aiPrefs, async (c) => {
    const changes = await readBody(c, updateAiPrefsRequestSchema)
    return c.json(personRecord(changeSettings(db, c.get('userId'), changes)))
  })

  routes.delete(paths.me.person, (c) => {
    deleteAccount(context, c.get('userId'))
    return c.json({})
  })
  return routes
}
