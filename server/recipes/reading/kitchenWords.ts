/** What one does in a kitchen. Lists of other things are followed by sentences too. */
const KITCHEN = new RegExp(
  `(?<!\\p{L})(?:${[
    'add|arrange|bake|beat|blend|boil|bring|brush|chill|chop|combine|cook|cool|cover|crush|cut',
    'decorate|dice|dip|drain|drizzle|dust|fold|freeze|fry|garnish|grate|grease|grill|heat|knead',
    'marinate|mash|melt|mince|mix|peel|place|pour|preheat|reduce|refrigerate|remove|rinse',
    'roast|saut[eé]|scoop|season|serve|simmer|slice|soak|spread|sprinkle|steam|stir',
    'strain|toast|toss|whisk',
  ].join('|')})(?!\\p{L})`,
  'giu',
)

/** How many different things a text does in a kitchen. */
export function kitchenWords(text: string): number {
  return new Set(text.toLowerCase().match(KITCHEN)).size
}

/** Gardeners and builders mix, cut and cover as well. */
export const isCooking = (text: string) =>
  /\b(?:bak|beat|blend|boil|chill|chop|cook|cups?\b|dic(?:e|ing)|drizzl|freez|fry|garnish|grat(?:e|ing)|grill|knead|marinat|mash|melt|minc|oven|preheat|refrigerat|roast|saut|season|serv(?:e|ing)|simmer|slic|sprinkl|steam|stir|tbsp|toast|toss|tsp|whisk)/i.test(
    text,
  )

/** "Preheat the oven to 180 °C" is a step, even where it only heads others. */
export const saysMeasure = (text: string) => /\d\s*(?:°|min)/i.test(text)
