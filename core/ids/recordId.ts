import { v7 } from 'uuid'
import { z } from 'zod'

/** Time leads the id, so ids made later on one device sort after earlier ones. */
export function newId(): string {
  return v7()
}

export const idSchema = z.guid()
