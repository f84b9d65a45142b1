import { z } from 'zod'

const services = z
  .array(
    z.looseObject({
      id: z.union([z.string(), z.number()]).nullish(),
      name: z.string(),
      /** A picture that our server keeps. */
      logoUrl: z.string().nullish(),
    }),
  )
  .optional()

/** Where a film can be watched in one region, by what that takes. */
export const watchProvidersSchema = z.looseObject({
  /** Two letters. */
  region: z.string(),
  /** A day or an instant. */
  checkedAt: z.string(),
  /** The page that lists all of them. */
  link: z.string().nullish(),
  stream: services,
  free: services,
  ads: services,
  rent: services,
  buy: services,
})

export type WatchProviders = z.infer<typeof watchProvidersSchema>
