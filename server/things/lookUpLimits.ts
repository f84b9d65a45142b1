import type { AccountId } from '@fendles/core/ids/recordId'

const MINUTE_MS = 60_000
const HOUR_MS = 60 * MINUTE_MS
const MAX_PER_HOUR = 60

type LookUp = { subject: string; at: number; isSettled: boolean }

/** Limits how often devices can make the server query shops and other sources. */
export function createLookUpLimits() {
  const recent = new Map<AccountId, LookUp[]>()

  return {
    /**
     * Call `settle` when the look-up ends. Pass true if the answer stays valid for a while, so that an immediate
     * repeat is refused.
     */
    begin(account: AccountId, subject: string) {
      const now = Date.now()
      const lookUps = (recent.get(account) ?? []).filter(({ at }) => at > now - HOUR_MS)
      recent.set(account, lookUps)
      const isFresh = lookUps.some(
        (one) => one.subject === subject && one.isSettled && one.at > now - MINUTE_MS,
      )
      if (isFresh) return { refusal: 'just_checked' } as const
      if (lookUps.length >= MAX_PER_HOUR) return { refusal: 'too_many' } as const
      const lookUp = { subject, at: now, isSettled: false }
      lookUps.push(lookUp)
      return {
        refusal: null,
        settle(isSettled: boolean): void {
          lookUp.isSettled = isSettled
        },
      }
    },
  }
}
