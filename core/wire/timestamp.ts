import { z } from 'zod'

/** A moment on the wire, with "Z" or its distance from UTC. */
export const timestampSchema = z.iso.datetime({ offset: true })
