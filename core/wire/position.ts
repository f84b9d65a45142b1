import { z } from 'zod'

/** An empty text is no number here: it would read as 0, a real place. */
const degrees = (max: number) =>
  z.string().trim().min(1).transform(Number).pipe(z.number().min(-max).max(max))

/** Where the person is, as a query's text has it. */
export const positionQuery = { lat: degrees(90), lng: degrees(180) }
