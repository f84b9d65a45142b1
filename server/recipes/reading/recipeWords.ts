/**
 * Words of recipes, mostly in English, German, French, Spanish and Italian, as parts of case-insensitive patterns.
 * Headings are in `sectionOf.ts`, and verbs for cooking in `kitchenWords.ts`.
 */

/** Precedes the number of a step: "Step 1". */
export const STEP = 'step|schritt|étape|paso|passo'

/** Precedes the name of a part of the dish: "For the sauce". */
export const FOR_THE = [
  'for the ',
  'to make (?:the )?',
  'für (?:den|die|das) ',
  "pour (?:l[ae] |les |l['’])",
  'para (?:el|las?|los) ',
  "per (?:il |l[aeo] |i |gli |l['’])",
].join('|')

/** Parts of a dish that can follow "Zutaten" or "Zubereitung" in a heading */
export const GERMAN_PARTS = 'belag|füllung|glasur|guss|soße|streusel|teig'

/** Precedes the number of servings or people. */
export const SERVES =
  'serves|feeds|enough for|makes|yields?|servings?|portions?|ergibt|portionen|personen|raciones|porciones|comensales|porzioni|dosi per'

/** Follows the number of servings: "4 portions". Also covers Polish, Greek and others. */
export const PORTIONS = String.raw`(?:serving|porti|raci[oó]n|porci|porç|porcj|porce(?!l)|porzion|annos|adag|порци|μερίδ)\p{L}*(?:\((?:s|en)\))?|főre|kişilik|人分`
export const PEOPLE = String.raw`people|person(?!al)\p{L}*|pers(?!\p{L})|pessoas|comensales|osob\p{L}*|osób|человек|άτομα`

/** Follows a number of minutes or hours. Must not match the start of "mint", "handful" or "oranges". */
export const TIME_UNIT = String.raw`(?:min(?:s|u\p{L}*)?|h(?:rs?|ours?)?|std|stunden?|heures?|horas?|or[ae])(?!\p{L})`

export const TIMES = {
  prep: String.raw`pr[eé]p\p{L}*|active|hands[ -]on|(?:vor|zu)bereitung\p{L}*|arbeitszeit`,
  cook: String.raw`(?:cook|bak|roast)\p{L}*|(?:koch|back|gar|brat)zeit|cuisson|cocción|horneado|cottura`,
  total: 'totale?|ready|takes|gesamtzeit|insgesamt|fertig|prêt|listo|pronto',
}
