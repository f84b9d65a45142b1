import type { LookUpFailure } from '@fendles/app/parts/things/lookUpFailure'
import type { LookUpOutcome } from '@fendles/app/parts/things/useLookUpAgain'
import type { PriceResult } from '@fendles/core/wire/lookUpAgain'
import { aiOff } from '@fendles/core/wording/aiOff'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'

type Message = { kind: 'receipt' | 'failure'; text: string }

export function priceCheckMessage(outcome: LookUpOutcome): Message {
  if (!outcome.ok) return failed(FAILURES[outcome.reason])
  const { answer } = outcome
  if (answer.status === 'just_checked') return did('Checked a moment ago')
  return answer.status === 'price_checked' ? messageOfPrice(answer.price) : failed()
}

const did = (what: string, detail?: string): Message => ({
  kind: 'receipt',
  text: receipt({ did: what, detail }),
})
const failed = (reason?: string): Message => ({
  kind: 'failure',
  text: failure({ verb: 'check', detail: reason }),
})

const FAILURES: Record<LookUpFailure, string | undefined> = {
  offline: 'no connection',
  gone: 'this product is gone',
  too_many: 'too many checks',
  ai_off: aiOff.line,
  not_a_candidate: undefined,
  unreadable: undefined,
  server: undefined,
}

const UNREADABLE = new Map<string | null, string>([
  ['timed_out', 'the shop didn’t answer'],
  ['blocked', 'the shop blocked the check'],
])

function messageOfPrice({ status, priceChanged, stockChanged, reason }: PriceResult): Message {
  switch (status) {
    case 'written':
      if (priceChanged) return did('Price updated')
      return did(stockChanged ? 'Stock updated' : 'Checked', 'same price')
    case 'no_price':
      return failed('the shop’s page shows no price now')
    case 'unreadable':
      return failed(UNREADABLE.get(reason) ?? 'the shop’s page was empty')
    case 'no_page':
      return failed('no shop page for this')
    case 'person_set':
      return did('You set this price', 'not checked')
  }
}
