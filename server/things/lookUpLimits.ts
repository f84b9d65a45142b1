import type { AccountId } from '@fendles/core/ids/recordId'

const MINUTE_MS = 60_000
const HOUR_MS = 60 * MINUTE_MS
const MAX_PER_HOUR = 60

type LookUp = { subject: string; at: number; isFinal: boolean }

/** Limits how often devices can make the server query shops and other sources. */
export function createLookUpLimits() {
  const recent = new Map<AccountId, LookUp[]>()

  return {
    /** Call `end` after the look-up. If its answer is final, an immediate repeat is refused. */
    begin(account: AccountId, subject: string) {
      const now = Date.now()
      const lookUps = (recent.get(account) ?? []).filter(({ at }) => at > now - HOUR_MS)
      recent.set(account, lookUps)
      const isFresh = lookUps.some(
        (one) => one.subject === subject && one.isFinal && one.at > now - MINUTE_MS,
      )
      if (isFresh) return { refusal: 'just_checked' } as const
      if (lookUps.length >= MAX_PER_HOUR) return { refusal: 'too_many' } as const
      const lookUp = { subject, at: now, isFinal: false }
      lookUps.push(lookUp)
      return {
        refusal: null,
        end(isFinal: boolean): void {
          lookUp.isFinal = isFinal
        },
      }
    },
  }
}
