/** What a cook counts in, the singular before the plural. */
const COUNT_WORDS = `
  cup cups, clove cloves, can cans, tin tins, slice slices, sprig sprigs, stick sticks,
  bunch bunches, pinch pinches, dash dashes, splash splashes, head heads, stalk stalks,
  piece pieces, leaf leaves, loaf loaves, package packages, packet packets, sachet sachets, jar jars,
  bottle bottles, box boxes, bag bags, handful handfuls, knob knobs, sheet sheets,
  fillet fillets, rasher rashers, strip strips, wedge wedges, ear ears, block blocks,
  cube cubes, drop drops, scoop scoops, spoon spoons, pint pints, quart quarts,
  gallon gallons, gram grams, gramme grammes, kilogram kilograms, ounce ounces, pound pounds,
  litre litres, liter liters, millilitre millilitres, milliliter milliliters,
  teaspoon teaspoons, tablespoon tablespoons, pkg pkgs, pkt pkts, pack packs, tub tubs,
  carton cartons, pouch pouches, tube tubes, envelope envelopes, bar bars, punnet punnets,
  dessertspoon dessertspoons, strand strands, pc pcs, gill gills, teacup teacups`

/** Sold with so much in them: twice as many cans are no larger cans. */
const PACKAGES: ReadonlySet<string> = new Set(
  'can tin jar bottle box bag packet package pack pkg pkt sachet carton tub pouch tube block envelope bar punnet'.split(
    ' ',
  ),
)

/** Foods that are counted themselves. */
const FOOD_NOUNS = `
  onion onions, shallot shallots, egg eggs, yolk yolks, white whites, lemon lemons, lime limes,
  orange oranges, apple apples, pear pears, banana bananas, peach peaches, plum plums,
  apricot apricots, fig figs, date dates, avocado avocados, tomato tomatoes, potato potatoes,
  carrot carrots, parsnip parsnips, leek leeks, courgette courgettes, zucchini zucchinis,
  cucumber cucumbers, aubergine aubergines, eggplant eggplants, pepper peppers,
  chilli chillies, chili chilies, jalapeño jalapeños, jalapeno jalapenos, scallion scallions,
  beetroot beetroots, beet beets, radish radishes, turnip turnips, mushroom mushrooms,
  tortilla tortillas, bun buns, roll rolls, bagel bagels, breast breasts, thigh thighs,
  drumstick drumsticks, wing wings, chop chops, steak steaks, sausage sausages, prawn prawns,
  shrimp shrimp, scallop scallops, anchovy anchovies, olive olives, biscuit biscuits,
  cookie cookies, cracker crackers, squash squashes, cabbage cabbages, cauliflower cauliflowers,
  pumpkin pumpkins, melon melons, mango mangoes, nectarine nectarines, baguette baguettes,
  chicken chickens, duck ducks, lobster lobsters, pod pods, crust crusts, shell shells, bean beans, chile chiles,
  capsicum capsicums`

/** What follows has a count of its own: "egg, beaten", "egg + 1 yolk", "egg beaten with 1 tbsp water". */
const HEAD_END =
  /,|\s\(|\s(?:(?:\p{L}+e[dn]\s+)?with|\+|plus|and|or)\s+(?=(?:about\s+)?[\d½¼¾⅓⅔⅛])/u

/** "4-pound chicken", "1 1/2-inch steak" */
const SIZE = /(?<![\d./½¼¾⅓⅔])(?:\d+\s)?[\d./½¼¾⅓⅔]+-\p{L}+/u

type Forms = { singular: string; plural: string }

const countForms = formsOf(COUNT_WORDS)
const foodForms = formsOf(FOOD_NOUNS)

/** "cloves" for two and "clove" for half of one. Other words stay as they are. */
export function recipeUnitWord(word: string, count: number): string {
  const forms = countForms.get(word.trim().toLowerCase())
  return forms ? formFor(count, forms) : word
}

export function isPackage(word: string | null | undefined): boolean {
  return PACKAGES.has(recipeUnitWord(word ?? '', 1).toLowerCase())
}

export function holdsPackage(text: string): boolean {
  return text.split(/[^\p{L}]+/u).some(isPackage)
}

/** The "cloves" of "cloves garlic", and what they are of. */
export function recipeLeadingCountWord(text: string): { word: string; rest: string } | null {
  // "pkg. yeast", "tin/400 g beans", "can) beans"
  const [, word = '', rest = ''] =
    /^([^\s./)]+)\.?(?:\s+|(?=[/)]))(\S[\s\S]*)$/.exec(text.trim()) ?? []
  return countForms.has(word.toLocaleLowerCase()) ? { word, rest } : null
}

/** The name of an ingredient as its count asks for it: "large onions, chopped" for two. */
export function recipeCountName(name: string, count: number): string {
  if (!Number.isFinite(count) || count <= 0) return name

  const [head = ''] = name.split(HEAD_END, 1)
  const tail = name.slice(head.length)
  // Every other piece is the space between two words.
  const pieces = head.split(/(\s+)/)

  const [first = ''] = pieces
  const counted = countForms.get(first.toLocaleLowerCase())
  if (counted && pieces.length > 1)
    return withCapitalOf(first, formFor(count, counted)) + head.slice(first.length) + tail

  const saysItsAmount =
    /[\d(]|\sof\s/.test(head.replace(SIZE, '')) ||
    pieces.slice(0, -1).some((piece) => countForms.has(piece.toLocaleLowerCase()))
  const last = pieces.at(-1) ?? ''
  // "Bay leaf" and "garlic clove" are counted by what they end in.
  const food = (pieces.length > 1 ? [foodForms, countForms] : [foodForms])
    .map((forms) => forms.get(last.toLocaleLowerCase()))
    .find((forms) => forms !== undefined)
  if (saysItsAmount || !food) return name
  return head.slice(0, head.length - last.length) + withCapitalOf(last, formFor(count, food)) + tail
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

function formsOf(pairs: string): ReadonlyMap<string, Forms> {
  return new Map(
    pairs.split(',').flatMap((pair) => {
      const [singular = '', plural = ''] = pair.trim().split(' ')
      const forms = { singular, plural }
      return [[singular, forms] as const, [plural, forms] as const]
    }),
  )
}
