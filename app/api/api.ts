import { type AiPrefs, aiPrefsResponseSchema } from '@fendles/core/wire/aiPrefs'
import { paths } from '@fendles/core/wire/paths'
import { personSchema } from '@fendles/core/wire/person'
import { request } from './request'

/** What the screens ask of the server, by name. */
export const api = {
  updateAiPrefs: (prefs: Partial<AiPrefs>) =>
    request(paths.me.aiPrefs, aiPrefsResponseSchema, {
      method: 'PATCH',
      body: JSON.stringify(prefs),
    }),

  updateTimezone: (timezone: string, locale?: string) =>
    request(paths.me.person, personSchema, {
      method: 'PATCH',
      body: JSON.stringify({ timezone, locale }),
    }),
}
