const LEAD =
  /^(?:(about|approx(?:\.|imately)?|ca\.?|circa|etwa|environ|around|roughly|up to|at (?:least|most)|[~≈]|(?:an?\s+)?(?:generous|heaped|heaping|level|scant))(?:(?<=[~≈])\s*|\s+))?/i

/** The "about" that an amount may begin with, and the text behind it. */
export function leadingWord(text: string): { word: string | undefined; rest: string } {
  const [whole = '', word] = LEAD.exec(text) ?? []
  return { word, rest: text.slice(whole.length) }
}
