const LEAD =
  /^(?:(about|approx(?:\.|imately)?|ca\.?|circa|etwa|environ|ungefär|around|roughly|nearly|almost|just|over|under|up to|(?:at|more|less) (?:least|most|than)|[~≈]|(?:an?\s+)?(?:generous|heaped|heaping|level|scant)|(?:an?\s+(?:good|big)|gut|knappe?|not quite)(?=\s+[\d½¼¾⅓⅔]))(?:(?<=[~≈])\s*|\s+))?/i

/** Splits a word such as "about" off the start of an amount. */
export function splitLeadingWord(text: string): { word: string | undefined; rest: string } {
  const [whole = '', word] = LEAD.exec(text) ?? []
  return { word, rest: text.slice(whole.length) }
}
