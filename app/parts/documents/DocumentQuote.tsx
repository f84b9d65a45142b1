import { ClampedProse } from './ClampedProse'

const QUOTE_LINES = 6

export function DocumentQuote({ text }: { text: string }) {
  return <ClampedProse text={text} lines={QUOTE_LINES} type="name" />
}
