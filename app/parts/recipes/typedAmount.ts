import { GLYPHS } from '@fendles/core/recipes/amounts/writtenNumbers'
import { type Amount, RECIPE_LIMITS } from '@fendles/core/recipes/records/recordContents'
import { typedNumber } from './typedNumber'

type Typed<Value> = { status: 'ok'; value: Value } | { status: 'invalid' }

const INVALID = { status: 'invalid' } as const

const STORABLE = { maximum: RECIPE_LIMITS.number }

const NO_AMOUNT: Amount = {
  value: null,
  upperValue: null,
  unit: null,
  text: '',
  volumeConvention: null,
}

/** Also with the marks between groups of digits, which languages write differently. */
const NUMBER = [
  String.raw`\p{Nd}+\s+\p{Nd}+\s*/\s*\p{Nd}+`,
  String.raw`\p{Nd}+\s*/\s*\p{Nd}+`,
  String.raw`\p{Nd}(?:[\p{Nd}.,'’٫٬\u00a0\u202f]*\p{Nd})?(?:\s*[${GLYPHS}])?`,
  `[${GLYPHS}]`,
].join('|')

const AMOUNT = new RegExp(
  String.raw`^(?<first>${NUMBER})(?:\s*(?:[-–—]|to\b)\s*(?<second>${NUMBER}))?(?<unit>.*)$`,
  'isu',
)

/** An amount as somebody types it: "2 cups", "1½–2 kg", "a pinch". */
export function typedAmount(typed: string, locale: string): Typed<Amount> {
  const text = typed.trim()
  const groups = AMOUNT.exec(text)?.groups
  if (!groups?.first) return { status: 'ok', value: { ...NO_AMOUNT, text } }
  const first = typedNumber(groups.first, locale, STORABLE)
  const second = groups.second === undefined ? null : typedNumber(groups.second, locale, STORABLE)
  if (first.status === 'invalid' || second?.status === 'invalid') return INVALID
  if (second && second.value < first.value) return INVALID
  const unit = groups.unit?.trim() || null
  const range = { value: first.value, upperValue: second?.value ?? null }
  return { status: 'ok', value: { ...NO_AMOUNT, ...range, unit, text } }
}

/** Null without any. */
export function typedSeconds(minutes: string, locale: string): Typed<number | null> {
  if (minutes.trim() === '') return { status: 'ok', value: null }
  const parsed = typedNumber(minutes, locale, { maximum: STORABLE.maximum / 60 })
  return parsed.status === 'valid' ? { status: 'ok', value: parsed.value * 60 } : INVALID
}
