// Brackets without a target match too: skipping them whole keeps the search from starting anew
// at each bracket of a text that is full of them.
const LINK =
  /!?\[(?:[^\]\\]|\\[\s\S])*(?:\](\((?:[^\s()]|\([^\s()]*\))*\))?|\\?$)|(https?:\/\/\S+)/g

const COUNTED = [
  'people|persons|guests|pax|ppl|adults|kids|children|friends|players|men|women|times|x',
  'items|pieces|pcs|boxes|bags|packs|bottles|cans|slices|tickets|pages|eggs|copies|rooms|seats|tables',
  'points|goals|reps|sets|laps|rounds|games|votes|percent|degrees',
  'k?g|kilos?|m?l|lit(?:er|re)s?|oz|lbs?|pounds?|cups?|tbsps?|tsps?|(?:tea|table)?spoons?',
  'k?m|cm|mm|met(?:er|re)s?|miles?|mi|ft|feet|inch(?:es)?|mph|mbps|[kmg]b',
  'euros?|eur|dollars?|usd|gbp|quid|bucks|cents?|pence|francs?|chf',
].join('|')
// The minutes of "1h 30m" are no metres.
const QUANTITY = new RegExp(
  `(?<![\\d.,:/]|\\d ?h ?)\\d[\\d.,/]*(?=[^\\S\\n\\r]?(?:[%°€$£]|(?:${COUNTED})\\b))|\\b24/7\\b`,
  'gi',
)

/** The text without links, whose numbers are no dates, and every other word in its place. */
export function withoutLinks(text: string): string {
  return text.replace(LINK, (match, target?: string, address?: string) =>
    target || address ? blank(match) : match,
  )
}

/** The text without "20 people" and other quantities, and every other word in its place. */
export function withoutQuantities(text: string): string {
  return text.replace(QUANTITY, blank)
}

function blank(words: string): string {
  return '|'.repeat(words.length)
}
