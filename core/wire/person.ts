import { z } from 'zod'
import { recipeUnitsSettingSchema } from '../recipes/amounts/recipeUnitsSetting'
import { aiPrefsSchema } from './aiPrefs'
import { DEFAULT_MUSIC_PROVIDER, musicProviderSchema } from './musicProvider'
import { sharingStatusSchema } from './sharingStatus'
import { someFieldsOf } from './someFieldsOf'

const autonomyModeSchema = z.enum(['propose', 'auto'])

const librarianAutonomySchema = z.object({
  descriptions: autonomyModeSchema,
  refiles: autonomyModeSchema,
  merges: autonomyModeSchema,
  deletes: autonomyModeSchema,
  newFendles: autonomyModeSchema,
})

export type LibrarianAutonomy = z.infer<typeof librarianAutonomySchema>

export const updateAutonomyRequestSchema = someFieldsOf(librarianAutonomySchema)

const reminderSettings = {
  remindTasks: z.boolean(),
  remindMorningHour: z.int().min(0).max(23),
  remindPlannedDay: z.boolean(),
  remindDeadline: z.boolean(),
}

const reminderSettingsSchema = z.object(reminderSettings)

export type ReminderSettings = z.infer<typeof reminderSettingsSchema>

const consent = z.enum(['allowed', 'declined'])

const outsideServiceSchema = z.object({
  /** What it is used for. The server sends "ai", "search", "speech" or "places"; the app adds others. */
  work: z.string(),
  host: z.string(),
})

/** An external service that the server or the app sends people's data to. */
export type OutsideService = z.infer<typeof outsideServiceSchema>

/** What the server keeps about the signed-in person. */
export const personSchema = z.object({
  /** Null until the person has answered. */
  thirdPartyAiConsent: consent.nullable().optional().catch(undefined),
  librarianEnabled: z.boolean(),
  autonomy: librarianAutonomySchema.optional().catch(undefined),
  ...reminderSettings,
  sharing: sharingStatusSchema.optional().catch(undefined),
  musicProvider: musicProviderSchema.catch(DEFAULT_MUSIC_PROVIDER),
  /** Null until the person has chosen. */
  recipeUnits: recipeUnitsSettingSchema.nullable().catch(null),
  services: z.array(outsideServiceSchema).optional().catch(undefined),
  // Optional, because records that a device stored earlier lack these fields.
  ...aiPrefsSchema.partial().shape,
})

export type Person = z.infer<typeof personSchema>

export const updatePersonRequestSchema = z
  .object({
    thirdPartyAiConsent: consent,
    librarianEnabled: z.boolean(),
    ...reminderSettings,
    musicProvider: musicProviderSchema,
    recipeUnits: recipeUnitsSettingSchema,
    timezone: z.string().min(1),
    locale: z.string().min(1),
  })
  .partial()

export type UpdatePersonRequest = z.infer<typeof updatePersonRequestSchema>
