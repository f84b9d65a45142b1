// Words and abbreviations for spoons and cups in other languages, such as "cucchiaio", "EL" and "Tasse".

const TABLESPOONS = [
  'el|(?:e(?:ss|ß))?löffel|e(?:ss|ß)l|eetlepels?',
  'msk|matsked(?:ar)?|spsk|spiseskj?e(?:er)?|ss|rkl',
  String.raw`c\/?s|c\.\s?s|c[aà]s|c(?:uil\p{L}*)?\.?\s*à\.?\s*s(?:oupe)?`,
  String.raw`cdas?|cucharadas?(?:\s+soperas?)?`,
  'cucchiaio?',
  String.raw`c(?:olher(?:es)?)?\.?\s*(?:de\s+)?(?:sopa|\(sopa\))`,
  'łyż(?:ka|ki|ek)',
].join('|')

const TEASPOONS = [
  'tl|teel(?:öffel)?|theelepels?',
  'tsk|tesked(?:ar)?|teskj?e(?:er)?|ts',
  String.raw`c\/c|c[aà]c|c(?:uil\p{L}*)?\.?\s*à\.?\s*(?:c(?:afé)?|thé)`,
  'cdi?tas?|cucharaditas?',
  'cucchiain[oi]',
  String.raw`c(?:olher(?:es)?)?\.?\s*(?:de\s+)?(?:chá|\(chá\))`,
  'łyżecz(?:ka|ki|ek)',
].join('|')

const CUPS = 'tass(?:en?|es)|taz(?:as?|z[ae])'

const MEASURE = new RegExp(
  String.raw`^\s*(?:(${TABLESPOONS})|(${TEASPOONS})|(${CUPS}))(?![\p{L}\p{N}])\.?`,
  'iu',
)

export function foreignMeasureAt(
  text: string,
): { name: 'tbsp' | 'tsp' | 'cup'; written: string; length: number } | null {
  const [whole, tablespoon, teaspoon, cup] = MEASURE.exec(text) ?? []
  const written = tablespoon ?? teaspoon ?? cup
  if (whole === undefined || written === undefined) return null
  return { name: tablespoon ? 'tbsp' : teaspoon ? 'tsp' : 'cup', written, length: whole.length }
}
