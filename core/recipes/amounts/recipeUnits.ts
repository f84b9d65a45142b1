import { foreignMeasureAt } from './foreignMeasures'

export type UnitSystem = 'metric' | 'us'

type MeasureUnit = {
  kind: 'mass' | 'volume' | 'temperature' | 'length' | 'butter'
  aliases: readonly string[]
}

const OUNCE_GRAMS = 28.349523125

/** The weight of a stick of butter. */
export const STICK_GRAMS = 4 * OUNCE_GRAMS

export const MASS_GRAMS: ReadonlyMap<string, number> = new Map([
  ['g', 1],
  ['kg', 1000],
  ['oz', OUNCE_GRAMS],
  ['lb', 16 * OUNCE_GRAMS],
  ['Pfund', 500],
  ['livre', 500],
])

/**
 * The size of each unit in amounts without a `volumeConvention`. Pints are US pints. Cups and
 * spoons are missing, because their size isn't known.
 */
export const PLAIN_VOLUME_ML: ReadonlyMap<string, number> = new Map([
  ['ml', 1],
  ['cl', 10],
  ['dl', 100],
  ['l', 1000],
  ['fl oz', 29.5735295625],
  ['pt', 473.176473],
  ['qt', 946.352946],
  ['gal', 3785.411784],
])

export const US_VOLUME_ML: ReadonlyMap<string, number> = new Map([
  ...PLAIN_VOLUME_ML,
  ['tsp', 4.92892159375],
  ['tbsp', 14.78676478125],
  ['cup', 236.5882365],
])

export const METRIC_VOLUME_ML: ReadonlyMap<string, number> = new Map([
  ...PLAIN_VOLUME_ML,
  ['tsp', 5],
  ['tbsp', 15],
  ['cup', 250],
  // In metric recipes, a pint is the British one.
  ['pt', 568.26125],
])

export const RECIPE_MASS_UNITS: ReadonlySet<string> = new Set(MASS_GRAMS.keys())
export const RECIPE_VOLUME_UNITS: ReadonlySet<string> = new Set(US_VOLUME_ML.keys())

/** Spoons and cups, whose size differs between US and metric recipes. */
export const RECIPE_HOUSEHOLD_UNITS: ReadonlySet<string> = new Set(['tsp', 'tbsp', 'cup'])

const UNITS_OF_SYSTEM: Record<UnitSystem, ReadonlySet<string>> = {
  metric: new Set('g kg Pfund livre ml cl dl l tsp tbsp °c cm mm'.split(' ')),
  us: new Set(['oz', 'lb', 'fl oz', 'cup', 'pt', 'qt', 'gal', 'tsp', 'tbsp', '°f', 'in', 'stick']),
}

/** Spellings of two or more letters may also end in "s". */
const SPELLINGS: readonly [MeasureUnit['kind'], Readonly<Record<string, string>>][] = [
  [
    'mass',
    {
      g: 'gram, gramme, gm, gr, gramm, gramo, grammi',
      kg: 'kilo, kilogram, kilogramme',
      oz: 'ounce',
      lb: 'pound',
      Pfund: 'pfund, pfd',
      livre: '',
    },
  ],
  [
    'volume',
    {
      ml: 'millilitre, milliliter',
      cl: 'centilitre, centiliter',
      dl: 'decilitre, deciliter',
      l: 'lt, ltr, litre, liter, litro, litri',
      'fl oz': 'floz, fl ounce, fluid oz, fluid ounce',
      pt: 'pint',
      qt: 'quart',
      gal: 'gallon',
      tsp: 'tspn, teaspoon',
      tbsp: 'tbspn, tb, tbl, tblsp, tablespoon',
      cup: 'c',
    },
  ],
  ['temperature', { '°c': 'ºc, c, celsius, centigrade', '°f': 'ºf, f, fahrenheit' }],
  [
    'length',
    {
      in: 'inch, inches, ", ″, ”',
      cm: 'centimetre, centimeter',
      mm: 'millimetre, millimeter',
    },
  ],
  ['butter', { stick: '' }],
]

export const MEASURE_UNITS: ReadonlyMap<string, MeasureUnit> = new Map(
  SPELLINGS.flatMap(([kind, units]) =>
    Object.entries(units).map(([name, spellings]) => {
      const all = [name, ...spellings.split(', ')].filter(Boolean)
      const plurals = all.flatMap((spelling) => (/[a-z]{2}$/.test(spelling) ? `${spelling}s` : []))
      const aliases = [...all.slice(1), ...plurals]
      return [name, { kind, aliases }]
    }),
  ),
)

/** If two units share a spelling, the first unit wins: "c" means cups, not degrees Celsius. */
const NAME_OF_SPELLING: ReadonlyMap<string, string> = new Map(
  [...MEASURE_UNITS]
    .flatMap(([name, { aliases }]) =>
      [name, ...aliases].map((spelling) => [spelling, name] as const),
    )
    .reverse(),
)

const MAX_SPELLING_LENGTH = 30

/** "Tablespoons" becomes "tbsp". Unknown units are returned in lower case. */
export function recipeUnitName(unit: string): string {
  const written = unit.trim().toLowerCase()
  if (written.length > MAX_SPELLING_LENGTH) return written

  const plain = written
    .replaceAll('.', '')
    .replace(/\s+/g, ' ')
    .replace(/^(?:[°º] ?|degrees? )(?=[cf])/, '°')
    .replace(/^°(c|f)[a-z]+$/, '°$1')
  return NAME_OF_SPELLING.get(plain) ?? foreignMeasure(written) ?? written
}

function foreignMeasure(written: string): string | null {
  const measure = foreignMeasureAt(written)
  return measure?.length === written.length ? measure.name : null
}

/** Undefined for counted units such as "clove". */
export function measureKind(unit: string | null | undefined): MeasureUnit['kind'] | undefined {
  return MEASURE_UNITS.get(recipeUnitName(unit ?? ''))?.kind
}

export function recipeUnitIsHousehold(unit: string | null): boolean {
  return unit !== null && RECIPE_HOUSEHOLD_UNITS.has(recipeUnitName(unit))
}

export function isSameUnit(a: string | null, b: string | null): boolean {
  return a !== null && b !== null && recipeUnitName(a) === recipeUnitName(b)
}

/** Counted units such as "clove" belong to both systems. */
export function isUnitOf(system: UnitSystem, unit: string): boolean {
  const name = recipeUnitName(unit)
  return !MEASURE_UNITS.has(name) || UNITS_OF_SYSTEM[system].has(name)
}
