import { z } from 'zod'

/** A timestamp with "Z" or a UTC offset. */
export const timestampSchema = z.iso.datetime({ offset: true })
