import { type AiPrefs, aiPrefsResponseSchema } from '@fendles/core/wire/aiPrefs'
import { paths } from '@fendles/core/wire/paths'
import { request } from './request'

/** What the screens ask of the server, by name. */
export const api = {
  updateAiPrefs: (prefs: Partial<AiPrefs>) =>
    request(paths.me.aiPrefs, aiPrefsResponseSchema, {
      method: 'PATCH',
      body: JSON.stringify(prefs),
    }),
}
