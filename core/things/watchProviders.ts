import { z } from 'zod'

const services = z
  .array(
    z.looseObject({
      id: z.union([z.string(), z.number()]).nullish(),
      name: z.string(),
      /** An image stored on our server. */
      logoUrl: z.string().nullish(),
    }),
  )
  .optional()

/** Where a film can be watched in one region, grouped by how it is paid for. */
export const watchProvidersSchema = z.looseObject({
  /** A two-letter country code. */
  region: z.string(),
  /** A day or a timestamp. */
  checkedAt: z.string(),
  /** A web page that lists all these services. */
  link: z.string().nullish(),
  stream: services,
  free: services,
  ads: services,
  rent: services,
  buy: services,
})

export type WatchProviders = z.infer<typeof watchProvidersSchema>
