import { z } from 'zod'

/** Rejects an empty text, which `Number` would turn into 0, a valid coordinate. */
const degrees = (max: number) =>
  z.string().trim().min(1).transform(Number).pipe(z.number().min(-max).max(max))

export const positionQuery = { lat: degrees(90), lng: degrees(180) }
