/** An irregular plural follows its singular, as in "leaf leaves". */
const COUNTED_UNITS = `
  cup, clove, can, tin, slice, sprig, stick, bunch, pinch, dash, splash, head, stalk, piece,
  leaf leaves, loaf loaves, package, packet, sachet, jar, bottle, box, bag, handful, knob, sheet,
  fillet, rasher, strip, wedge, ear, block, cube, drop, scoop, spoon, pint, quart, gallon, gram,
  gramme, kilogram, ounce, pound, litre, liter, millilitre, milliliter, teaspoon, tablespoon, pkg,
  pkt, pack, tub, carton, pouch, tube, envelope, bar, punnet, dessertspoon, strand, pc, gill, teacup,
  glass glasses, mug, shot, glug, drizzle,
  Tasse Tassen, Zehe Zehen, Scheibe Scheiben, Bund Bund, Stange Stangen, Prise Prisen, Dose Dosen,
  Becher Becher, Päckchen Päckchen, Packung Packungen, Würfel Würfel, Zweig Zweige, Blatt Blätter,
  Kopf Köpfe, Knolle Knollen, Handvoll Handvoll, Messerspitze Messerspitzen, Schuss Schuss,
  Spritzer Spritzer, Flasche Flaschen, Tüte Tüten, Beutel Beutel, Glas Gläser,
  tasse, gousse, tranche, boîte, pincée, botte, brin, feuille, verre, paquet, poignée, branche,
  bouteille, brique, livre, Pfund Pfund, Pck Pck`

/** Units that are packages of a fixed size. More servings need more cans, not larger ones. */
const PACKAGES: ReadonlySet<string> = new Set(
  [
    'can tin jar bottle box bag packet package pack pkg pkt sachet carton tub pouch tube block envelope bar punnet',
    'dose becher päckchen packung flasche tüte beutel boîte paquet bouteille brique',
  ].flatMap((words) => words.split(' ')),
)

/** Foods that are counted without a unit. */
const FOOD_NOUNS = `
  onion, shallot, egg, yolk, white, lemon, lime, orange, apple, pear, banana, peach, plum, apricot,
  fig, date, avocado, tomato, potato, carrot, parsnip, leek, courgette, zucchini, cucumber,
  aubergine, eggplant, pepper, chilli chillies, chili chilies, jalapeño, jalapeno, scallion,
  beetroot, beet, radish, turnip, mushroom, tortilla, bun, roll, bagel, breast, thigh, drumstick,
  wing, chop, steak, sausage, prawn, shrimp shrimp, scallop, anchovy anchovies, olive, biscuit,
  cookie, cracker, squash, cabbage, cauliflower, pumpkin, melon, mango mangoes, nectarine, baguette,
  chicken, duck, lobster, pod, crust, shell, bean, chile, capsicum,
  Ei Eier, Eigelb Eigelb, Zwiebel Zwiebeln, Schalotte Schalotten, Tomate Tomaten, Kartoffel Kartoffeln,
  Möhre Möhren, Karotte Karotten, Gurke Gurken, Zitrone Zitronen, Limette Limetten, Apfel Äpfel,
  Birne Birnen, Knoblauchzehe Knoblauchzehen, Paprikaschote Paprikaschoten,
  œuf, oignon, échalote, tomate, carotte, citron, pomme, poire, poireau poireaux, poivron`

/**
 * Matches where the name of the counted food ends. The rest describes its preparation or has its own amount: "egg,
 * beaten", "egg + 1 yolk", "egg beaten with 1 tbsp water".
 */
const HEAD_END =
  /,|\s\(|\s(?:(?:\p{L}+e[dn]\s+)?with|\+|plus|and|or)\s+(?=(?:about\s+)?[\d½¼¾⅓⅔⅛])/u

/** Matches the size in "4-pound chicken" and "1 1/2-inch steak". */
const SIZE = /(?<![\d./½¼¾⅓⅔])(?:\d+\s)?[\d./½¼¾⅓⅔]+-\p{L}+/u

type Forms = { singular: string; plural: string }

const unitForms = formsOf(COUNTED_UNITS)
const foodForms = formsOf(FOOD_NOUNS)

/** Words that aren't units stay unchanged. */
export function pluralizeUnit(word: string, count: number): string {
  const forms = formsIn(unitForms, word.trim())
  return forms ? formFor(count, forms) : word
}

/** Whether this is a food that is counted without a unit, such as "eggs". */
export function isCountedFood(word: string): boolean {
  return foodForms.has(word.toLowerCase())
}

export function isPackage(word: string | null | undefined): boolean {
  return PACKAGES.has(pluralizeUnit(word ?? '', 1).toLowerCase())
}

export function mentionsPackage(text: string): boolean {
  return text.split(/[^\p{L}]+/u).some(isPackage)
}

/** Splits "cloves garlic" into "cloves" and "garlic". Null for "garlic cloves" and "cloves". */
export function splitLeadingUnit(text: string): { word: string; rest: string } | null {
  // "pkg. yeast", "tin/400 g beans", and "can) beans" from "(one 15 oz can) beans"
  const [, word = '', rest = ''] =
    /^([^\s./)]+)\.?(?:\s+|(?=[/)]))(\S[\s\S]*)$/.exec(text.trim()) ?? []
  return unitForms.has(word.toLocaleLowerCase()) ? { word, rest } : null
}

export function pluralizeIngredient(name: string, count: number): string {
  if (!Number.isFinite(count) || count <= 0) return name

  const [head = ''] = name.split(HEAD_END, 1)
  const tail = name.slice(head.length)
  // Every second piece is the whitespace between two words.
  const pieces = head.split(/(\s+)/)

  const [first = ''] = pieces
  const counted = formsIn(unitForms, first)
  if (counted && pieces.length > 1)
    return withCapitalOf(first, formFor(count, counted)) + head.slice(first.length) + tail

  const hasOwnAmount =
    /[\d(]|\sof\s/.test(head.replace(SIZE, '')) ||
    pieces.slice(0, -1).some((piece) => unitForms.has(piece.toLocaleLowerCase()))
  const last = pieces.at(-1) ?? ''
  // A unit can also come last, as in "bay leaf" and "garlic clove".
  const food = (pieces.length > 1 ? [foodForms, unitForms] : [foodForms])
    .map((forms) => formsIn(forms, last))
    .find((forms) => forms !== undefined)
  if (hasOwnAmount || !food) return name
  return head.slice(0, head.length - last.length) + withCapitalOf(last, formFor(count, food)) + tail
}

/** German nouns have a capital letter, which distinguishes "Tasse" from the French "tasse". */
function formsIn(all: ReadonlyMap<string, Forms>, word: string): Forms | undefined {
  return all.get(word) ?? all.get(word.toLocaleLowerCase())
}

function formFor(count: number, { singular, plural }: Forms): string {
  return count > 1 ? plural : singular
}

function withCapitalOf(written: string, word: string): string {
  const [first = ''] = written
  return first === first.toLocaleLowerCase()
    ? word
    : word.slice(0, 1).toLocaleUpperCase() + word.slice(1)
}

function formsOf(words: string): ReadonlyMap<string, Forms> {
  return new Map(
    words.split(',').flatMap((pair) => {
      const [singular = '', plural = singular + (/(?:[cs]h|x|to)$/.test(singular) ? 'es' : 's')] =
        pair.trim().split(' ')
      const forms = { singular, plural }
      return [singular, plural].flatMap((word) => [
        [word.toLowerCase(), forms] as const,
        [word, forms] as const,
      ])
    }),
  )
}
