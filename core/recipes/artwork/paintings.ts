import { z } from 'zod'
import { parsedJson } from '../../values/parsedJson'

/** The ingredients that have a picture, with what it shows. */
export const INGREDIENT_ART = {
  garlic: 'fresh garlic bulbs and cloves',
  'red-onion': 'red onion',
  scallions: 'scallions, green onions, spring onions',
  tomato: 'tomato, whole, peeled or chopped',
  lemon: 'fresh lemon',
  carrot: 'fresh carrot',
  mushroom: 'fresh mushrooms',
  broccoli: 'fresh broccoli',
  ginger: 'fresh ginger root',
  basil: 'fresh basil leaves',
  butter: 'butter, salted or unsalted',
  egg: 'chicken egg',
  parmesan: 'parmesan cheese',
  rigatoni: 'rigatoni pasta',
  rice: 'uncooked white rice',
  flour: 'wheat flour',
  'chicken-breast': 'boneless skinless chicken breast',
  salmon: 'salmon fillet',
  tofu: 'firm tofu',
  'olive-oil': 'olive oil',
  'white-miso': 'white miso, shiro miso',
  'soy-sauce': 'soy sauce',
  'black-pepper': 'black pepper, whole or ground',
  salt: 'salt',
} as const

export const EQUIPMENT_ART = {
  'frying-pan': 'shallow frying pan with a long handle',
  saucepan: 'deep saucepan with a long handle',
  stockpot: 'tall stockpot with two side handles',
  'baking-tray': 'shallow rectangular metal baking tray',
  'baking-dish': 'rectangular ceramic baking dish',
  'mixing-bowl': 'round mixing bowl',
  'chef-knife': 'chef’s kitchen knife',
  'cutting-board': 'wooden cutting board',
  whisk: 'kitchen whisk',
  spatula: 'flat kitchen spatula',
  'wooden-spoon': 'wooden cooking spoon',
  tongs: 'kitchen tongs',
  colander: 'perforated colander bowl',
  'fine-sieve': 'fine mesh sieve with a handle',
  'kitchen-scale': 'compact kitchen scale',
  'measuring-jug': 'glass measuring jug',
  blender: 'countertop blender',
  grater: 'box grater',
  'food-thermometer': 'digital food thermometer',
  oven: 'compact countertop oven',
} as const

export type IngredientArtId = keyof typeof INGREDIENT_ART
export type EquipmentArtId = keyof typeof EQUIPMENT_ART

export function isIngredientArtId(value: unknown): value is IngredientArtId {
  return typeof value === 'string' && Object.hasOwn(INGREDIENT_ART, value)
}

export function isEquipmentArtId(value: unknown): value is EquipmentArtId {
  return typeof value === 'string' && Object.hasOwn(EQUIPMENT_ART, value)
}

const groceryAttributes = z.object({
  ingredientArt: z.object({ name: z.string(), art: z.custom<IngredientArtId>(isIngredientArtId) }),
})

/** The painting that was chosen for a task. Null if the task has been renamed since then. */
export function groceryIngredientArt(attributes: unknown, name: string): IngredientArtId | null {
  // Lists call this for thousands of tasks, and few have attributes, so skip parsing.
  if (!attributes || attributes === '{}') return null
  const stored = groceryAttributes.safeParse(parsedJson(attributes)).data?.ingredientArt
  return stored?.name === name ? stored.art : null
}
