// Words and abbreviations for spoons in other languages, such as "cucchiaio" and "EL".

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

const SPOON = new RegExp(
  String.raw`^\s*(?:(${TABLESPOONS})|(${TEASPOONS}))(?![\p{L}\p{N}])\.?`,
  'iu',
)

export function foreignSpoonAt(
  text: string,
): { name: 'tbsp' | 'tsp'; written: string; length: number } | null {
  const [whole, tablespoon, teaspoon] = SPOON.exec(text) ?? []
  const written = tablespoon ?? teaspoon
  if (whole === undefined || written === undefined) return null
  return { name: tablespoon ? 'tbsp' : 'tsp', written, length: whole.length }
}
