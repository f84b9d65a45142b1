import { findNameAtEnd, plainName } from '../amounts/findNameAtEnd'
import { recipeIngredientPresentation } from '../amounts/recipeIngredientPresentation'
import type { Amount } from '../records/recordContents'
import type { EquipmentArtId, IngredientArtId } from './paintings'

const INGREDIENTS: Record<IngredientArtId, string> = {
  garlic: 'garlic',
  'red-onion': 'onion, red onion, yellow onion, white onion, brown onion',
  scallions: 'scallion, spring onion, green onion',
  tomato: 'tomato, cherry tomato, plum tomato, roma tomato, chopped tomato',
  lemon: 'lemon, lemon juice, lemon zest',
  carrot: 'carrot',
  mushroom: 'mushroom, button mushroom, chestnut mushroom, cremini mushroom',
  broccoli: 'broccoli',
  ginger: 'ginger, ginger root',
  basil: 'basil',
  butter: 'butter, unsalted butter, salted butter',
  egg: 'egg, egg yolk, egg white',
  parmesan: 'parmesan, parmesan cheese, parmigiano, parmigiano reggiano',
  rigatoni: 'rigatoni, pasta, penne',
  rice: 'rice, white rice, basmati rice, jasmine rice, arborio rice, risotto rice, sushi rice',
  flour: 'flour, plain flour, bread flour, white flour, wheat flour',
  'chicken-breast': 'chicken breast',
  salmon: 'salmon',
  tofu: 'tofu',
  'olive-oil': 'olive oil',
  'white-miso': 'miso, white miso, miso paste, white miso paste',
  'soy-sauce': 'soy sauce, soya sauce',
  'black-pepper': 'black pepper, pepper, peppercorn, black peppercorn',
  salt: 'salt, sea salt, kosher salt, table salt',
}

const EQUIPMENT: Record<EquipmentArtId, string> = {
  'frying-pan': 'frying pan, frypan, skillet, sauté pan',
  saucepan: 'saucepan, pan, sauce pan, pot',
  stockpot: 'stockpot, stock pot, dutch oven, casserole, pasta pot, large pot',
  'baking-tray':
    'baking tray, baking sheet, sheet pan, roasting tin, tray, roasting tray, baking pan',
  'baking-dish':
    'baking dish, oven dish, ovenproof dish, gratin dish, casserole dish, roasting dish',
  'mixing-bowl': 'bowl, mixing bowl',
  'chef-knife': 'knife, chef’s knife, kitchen knife',
  'cutting-board': 'cutting board, chopping board',
  whisk: 'whisk, balloon whisk',
  spatula: 'spatula, turner, fish slice',
  'wooden-spoon': 'wooden spoon',
  tongs: 'tongs, tong',
  colander: 'colander',
  'fine-sieve': 'sieve, strainer, fine mesh strainer',
  'kitchen-scale': 'scale, kitchen scale, scales',
  'measuring-jug': 'jug, measuring jug, measuring cup',
  blender: 'blender, food processor, liquidiser',
  grater: 'grater, box grater, microplane, zester',
  'food-thermometer': 'thermometer',
  oven: 'oven',
}

const ingredientNames = byName(INGREDIENTS)
const equipmentNames = byName(EQUIPMENT)

const MAX_LINE_LENGTH = 200

/** Only exact names count: "peanut butter" doesn't get the painting of butter. */
export function ingredientPainting(line: { text: string; amount: Amount }): IngredientArtId | null {
  const { amount } = line
  const text = line.text.slice(0, MAX_LINE_LENGTH)
  const found = findNameAtEnd(
    recipeIngredientPresentation({ text, amount, formatted: '' }).name,
    ingredientNames,
  )
  return found?.isExact ? found.named : null
}

export function equipmentPainting({ text }: { text: string }): EquipmentArtId | null {
  return findNameAtEnd(text.slice(0, MAX_LINE_LENGTH), equipmentNames)?.named ?? null
}

function byName<Id extends string>(names: Record<Id, string>): ReadonlyMap<string, Id> {
  return new Map(
    (Object.entries(names) as [Id, string][]).flatMap(([id, called]) =>
      called.split(', ').map((name) => [plainName(name), id] as const),
    ),
  )
}
