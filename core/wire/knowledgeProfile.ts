// Nothing uses this yet.

import { z } from 'zod'
import { musicProviderSchema } from './musicProvider'

const texts = z.array(z.string())

/** A person's interests and how they file their notes. */
export const userKnowledgeProfileSchema = z.object({
  summary: z.string().nullable().default(null),
  activeDomains: texts.default([]),
  activeProjects: texts.default([]),
  archivedDomains: texts.default([]),
  filingPreferences: texts.default([]),
  musicProvider: musicProviderSchema.optional(),
  updatedAt: z.string().nullable().default(null),
})

type KnowledgeProfile = z.infer<typeof userKnowledgeProfileSchema>

export const DEFAULT_KNOWLEDGE_PROFILE: KnowledgeProfile = userKnowledgeProfileSchema.parse({})

export const updateKnowledgeProfileRequestSchema = z
  .object({
    summary: z.string().nullable(),
    activeDomains: texts,
    activeProjects: texts,
    archivedDomains: texts,
    filingPreferences: texts,
    musicProvider: musicProviderSchema,
  })
  .partial()
