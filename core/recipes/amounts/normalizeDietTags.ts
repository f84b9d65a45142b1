/** How pages write the names of diets. The spellings that end in "diet" are from schema.org. */
const NAMES_OF_DIETS = {
  diabetic: 'diabeticdiet',
  halal: 'halaldiet',
  kosher: 'kosherdiet',
  'low-calorie': 'lowcaloriediet',
  'low-fat': 'lowfatdiet',
  'low-salt': 'lowsaltdiet low-sodium',
  vegan: 'vegandiet plant-based',
  vegetarian: 'vegetariandiet hindudiet veggie',
  'gluten-free': 'glutenfreediet no-gluten glutenfree wheat-free',
  'dairy-free':
    'lowlactosediet lactose-free lactose-intolerant low-lactose milk-free no-dairy no-lactose',
  'high-fibre': 'high-fiber',
  'nut-free': 'no-nuts nut-allergy peanut-free tree-nut-free',
  'egg-free': 'egg-less eggless no-eggs',
  keto: 'high-fat ketogenic',
  'low-carb': 'low-carbohydrate lowcarb',
  pescatarian: 'pescetarian',
}

export const DIETS: readonly string[] = Object.keys(NAMES_OF_DIETS)

const DIET_OF_NAME: ReadonlyMap<string, string> = new Map(
  Object.entries(NAMES_OF_DIETS).flatMap(([diet, names]) =>
    names.split(' ').map((name) => [name, diet] as const),
  ),
)

/** "Eggless" becomes "egg-free". Unknown tags are kept. */
export function normalizeDietTags(tags: readonly string[]): string[] {
  const diets = tags.map((tag) => {
    const plain = tag
      .trim()
      .toLowerCase()
      .replace(/[\s_-]+/g, '-')
      .replace(/^-|-$/g, '')
    return DIET_OF_NAME.get(plain) ?? plain
  })
  return [...new Set(diets)].filter((diet) => diet !== '')
}
