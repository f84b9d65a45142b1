/**
 * Matches preparation after a name, as in "Onion finely chopped" and "apples (cored)", but not "oven baked chips" or
 * "poppy seed".
 */
const PREPARATION_AFTER_NAME =
  /^([^()]*?\p{L})\s+\(?((?:(?:\p{L}+ly|hard|soft)[\s-])?(?:\p{L}+(?!e)\p{L}ed|cut|beaten|torn)(?:\s+(?:and|or|in|into|to|at|with|for|on|then)\s[^()]*)?)\)?$/iu

/** Splits "onion finely chopped" into the food and what is done to it. */
export function splitPreparation(text: string): { name: string; preparation: string | null } {
  const [, name = text, preparation = null] = PREPARATION_AFTER_NAME.exec(text) ?? []
  return { name, preparation }
}
