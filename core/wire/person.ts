import { z } from 'zod'
import { recipeUnitsSettingSchema } from '../recipes/amounts/recipeUnitsSetting'
import { aiPrefsSchema } from './aiPrefs'
import { DEFAULT_MUSIC_PROVIDER, musicProviderSchema } from './musicProvider'
import { sharingStatusSchema } from './sharingStatus'

/** The Librarian proposes a change, or makes it by itself. */
const autonomyModeSchema = z.enum(['propose', 'auto'])

const librarianAutonomySchema = z.object({
  descriptions: autonomyModeSchema,
  refiles: autonomyModeSchema,
  merges: autonomyModeSchema,
  deletes: autonomyModeSchema,
  newFendles: autonomyModeSchema,
})

export type LibrarianAutonomy = z.infer<typeof librarianAutonomySchema>

export const updateAutonomyRequestSchema = librarianAutonomySchema.partial()

const reminderSettings = {
  remindTasks: z.boolean(),
  /** The hour of the day, 0 to 23. */
  remindMorningHour: z.int().min(0).max(23),
  remindPlannedDay: z.boolean(),
  remindDeadline: z.boolean(),
}

export const reminderSettingsSchema = z.object(reminderSettings)

export type ReminderSettings = z.infer<typeof reminderSettingsSchema>

const consent = z.enum(['allowed', 'declined'])

const outsideServiceSchema = z.object({
  /** "ai", "search", "speech" or "places". */
  work: z.string(),
  host: z.string(),
})

/** Somebody beside the server who gets people's data to work on. */
export type OutsideService = z.infer<typeof outsideServiceSchema>

/** What the server keeps about the signed-in person. */
export const personSchema = z.object({
  /** Whether outside AI services may work on the notes; null until the person has answered. */
  thirdPartyAiConsent: consent.nullable().optional().catch(undefined),
  librarianEnabled: z.boolean(),
  autonomy: librarianAutonomySchema.optional().catch(undefined),
  ...reminderSettings,
  sharing: sharingStatusSchema.optional().catch(undefined),
  musicProvider: musicProviderSchema.catch(DEFAULT_MUSIC_PROVIDER),
  /** Null until the person has chosen. */
  recipeUnits: recipeUnitsSettingSchema.nullable().catch(null),
  services: z.array(outsideServiceSchema).optional().catch(undefined),
  // Records that a device kept from earlier have none of them.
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
