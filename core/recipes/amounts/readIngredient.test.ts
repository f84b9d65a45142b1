import { expect, test } from 'vitest'
import type { Amount } from '../records/recordContents'
import { displayRecipeAmount } from './displayRecipeAmount'
import { formatRecipeAmount } from './formatRecipeAmount'
import { readIngredient } from './readIngredient'

function shown(amount: Amount, name: string, units: 'us' | 'metric', scale = 1): string {
  const { status, amount: found } = displayRecipeAmount(amount, scale, units, { name })
  const options = { source: amount, converted: status === 'converted', kitchen: true }
  return found ? formatRecipeAmount(found, 'en-US', options) : ''
}

test.each([
  // As written, in US units, in metric units, its name, and what is done with it.
  ['200 g butter, softened', '7 oz', '200 g', 'butter', 'softened'],
  ['2 cups all-purpose flour, sifted', '2 cups', '475 ml', 'all-purpose flour', 'sifted'],
  ['1 1/2 cups milk', '1½ cups', '355 ml', 'milk'],
  ['1½ tsp salt', '1½ tsp', '1½ tsp', 'salt'],
  ['1-1/2 cups flour', '1½ cups', '355 ml', 'flour'],
  ['1.1/2 cups sugar', '1½ cups', '355 ml', 'sugar'],
  ['Warm water (40C)', '', '', 'Warm water (40C)'],
  ['1 and 1/2 cups rice', '1½ cups', '355 ml', 'rice'],
  ['one and a half cups oats', '1½ cups', '355 ml', 'oats'],
  ['.5 cup cream', '½ cup', '120 ml', 'cream'],
  ['quarter cup oil', '¼ cup', '59 ml', 'oil'],
  ['two thirds of a cup of honey', '⅔ cup', '160 ml', 'honey'],
  ['half-and-half', '', '', 'half-and-half'],
  ['1 dozen eggs', '12', '12', 'eggs'],
  ['half a dozen rolls', '6', '6', 'rolls'],
  ['two or three carrots', '2–3', '2–3', 'carrots'],
  ['1 T butter', '1 tbsp', '1 tbsp', 'butter'],
  ['1 t salt', '1 tsp', '1 tsp', 'salt'],
  ['2 cups, plus 1 tbsp flour', '2 cups + 1 tbsp', '475 ml + 1 tbsp', 'flour'],
  ['1 lb + 8 oz beef', '1½ lb', '680 g', 'beef'],
  ['Knob of butter', '1 knob', '1 knob', 'butter'],
  ['9-inch pie crust', '', '', '9-inch pie crust'],
  ['2 9-inch pie crusts', '2', '2', '9-inch pie crusts'],
  ['3-in-1 coffee', '', '', '3-in-1 coffee'],
  ['2 in 1 shampoo', '', '', '2 in 1 shampoo'],
  ['7 Up', '', '', '7 Up'],
  ['1⁄2 cup sugar', '½ cup', '120 ml', 'sugar'],
  ['1,5 dl cream', '⅔ cup', '1½ dl', 'cream'],
  ['1,000 g potatoes', '2 lb 3 oz', '1,000 g', 'potatoes'],
  ['400-500 g beef', '14–18 oz', '400–500 g', 'beef'],
  ['2 to 3 cloves garlic, crushed', '2–3 cloves', '2–3 cloves', 'garlic', 'crushed'],
  ['800 g-1 kg leeks', '1¾ lb–2 lb 3 oz', '800–1,000 g', 'leeks'],
  ['1 tsp to 1 tbsp chilli', '1–3 tsp', '1–3 tsp', 'chilli'],
  ['1 cup – 240 ml milk', '1 cup', '235 ml', 'milk'],
  ['1 pound, 2 ounces beef', '1 lb 2 oz', '510 g', 'beef'],
  ['1-8 oz cream cheese', '', '', '1-8 oz cream cheese'],
  ['a pound and a half of beef', '1½ lb', '680 g', 'beef'],
  ['a scant ½ cup of sugar', 'a scant ½ cup', 'a scant 120 ml', 'sugar'],
  ['1 kg to 1.5 kg leeks', '2 lb 3 oz–3 lb 5 oz', '1–1.5 kg', 'leeks'],
  ['2 x 400g tins tomatoes', '2 × 14 oz tins', '2 × 400 g tins', 'tomatoes'],
  ['1 400 ml can coconut milk', '1 × 13½ fl oz can', '1 × 400 ml can', 'coconut milk'],
  ['1 (14 oz) can beans, drained', '1 × 14 oz can', '1 × 395 g can', 'beans', 'drained'],
  ['1 cup plus 2 tbsp water', '1 cup + 2 tbsp', '235 ml + 2 tbsp', 'water'],
  ['1 cup (125 g) flour', '1 cup', '235 ml', 'flour (125 g)'],
  ['½ cup (1 stick / 113 g) butter', '½ cup', '120 ml', 'butter (113 g)'],
  ['1 13.5 – ounce can coconut milk', '1 × 13½ oz can', '1 × 385 g can', 'coconut milk'],
  ['1large egg', '1', '1', 'large egg'],
  ['250g/9oz butter', '8¾ oz', '250 g', 'butter'],
  ['Two large eggs', '2', '2', 'large eggs'],
  ['half a lemon, juiced', '½', '½', 'lemon', 'juiced'],
  ['a pinch of salt', '1 pinch', '1 pinch', 'salt'],
  ['about 200 g spinach', 'about 7 oz', 'about 200 g', 'spinach'],
  ['Butter, 200 g', '7 oz', '200 g', 'Butter'],
  ['Eggs: 2', '2', '2', 'Eggs'],
  ['3-inch piece of ginger', '3 in', '8 cm', 'piece of ginger'],
  ['4 boneless, skinless thighs, halved', '4', '4', 'boneless, skinless thighs', 'halved'],
  ['salt, to taste', '', '', 'salt', 'to taste'],
  ['juice of 1 lemon', '', '', 'juice of 1 lemon'],
  ['00 flour', '', '', '00 flour'],
  ['Juice of a lemon (about 3 tbsp)', '', '', 'Juice of a lemon (about 3 tbsp)'],
  ['2 cups or 500 ml milk', '2 cups', '475 ml', 'or 500 ml milk'],
  ['2 cups 1/2-inch bread cubes', '2 cups', '475 ml', '1/2-inch bread cubes'],
  ['225g / 8oz / 2 cups pasta', '8 oz', '225 g', 'pasta'],
  ['9x13-inch sheet of pastry', '', '', '9x13-inch sheet of pastry'],
  ['4 (6 oz) fillets', '4', '4', 'fillets (6 oz each)'],
  ['a scant cup of sugar', '1 cup', '235 ml', 'sugar', 'scant'],
  ['1 cup(s) oats', '1 cup', '235 ml', 'oats'],
  ['up to 2 cups stock', 'up to 2 cups', 'up to 475 ml', 'stock'],
  ['2 c. sopa azeite', '2 c. sopa', '2 c. sopa', 'azeite'],
  ['500g/1lb 2oz bread flour', '1 lb 2 oz', '500 g', 'bread flour'],
  ['350 ml/12 fl oz milk', '1½ cups', '350 ml', 'milk'],
  ['1 heaped tablespoon cocoa', '1 tbsp', '1 tbsp', 'cocoa', 'heaped'],
  ['2 level cups flour, sifted', '2 cups', '475 ml', 'flour', 'sifted, level'],
  ['1 000 g Mehl', '2 lb 3 oz', '1,000 g', 'Mehl'],
  ['1.500 g Mehl', '3 lb 5 oz', '1,500 g', 'Mehl'],
  ['3 c. à soupe huile', '3 c. à soupe', '3 c. à soupe', 'huile'],
  ['1 c.à.s sucre', '1 c.à.s', '1 c.à.s', 'sucre'],
  ['2 EL Öl', '2 EL', '2 EL', 'Öl'],
  ['1 EL (15 g) Butter', '1 EL', '1 EL', 'Butter (15 g)'],
  ['50 cl de crème', '2 cups', '50 cl', 'crème'],
  ['2 cucchiai d’olio', '2 cucchiai', '2 cucchiai', 'olio'],
  ['500 Gramm Mehl', '1 lb 2 oz', '500 g', 'Mehl'],
  ['0,5 tsk salt', '½ tsk', '½ tsk', 'salt'],
  ['2 cucharadas aceite', '2 cucharadas', '2 cucharadas', 'aceite'],
  // 1500 g, or a bag of 500 g.
  ['1 500 g flour', '', '', '1 500 g flour'],
  ['Flour: 2 cups (250 g)', '2 cups', '475 ml', 'Flour (250 g)'],
  ['1 tin/400 g beans', '1 × 14 oz tin', '1 × 400 g tin', 'beans'],
  ['Chillies – 2 (slit), diced', '2', '2', 'Chillies (slit)', 'diced'],
  ['Onion - 2 nos', '2', '2', 'Onion'],
  ['Garlic (3 cloves, minced)', '3 cloves', '3 cloves', 'Garlic', 'minced'],
  ['1 doz. eggs', '12', '12', 'eggs'],
  ['115g/4oz/generous ½ cup sugar', '4 oz', '115 g', 'sugar'],
  ['Eggs (x2)', '2', '2', 'Eggs'],
  ['Eggs (2)', '2', '2', 'Eggs'],
  ['card for Tom (8)', '', '', 'card for Tom (8)'],
  ['twenty five prunes', '', '', 'twenty five prunes'],
  ['salt and pepper, 1 tsp each', '1 tsp', '1 tsp', 'each salt and pepper'],
  ['2 1/2-inch thick steaks', '', '', '2 1/2-inch thick steaks'],
  ['1 x 5cm piece ginger', '1 × 2 in piece', '1 × 5 cm piece', 'ginger'],
  ['2 x 400g/14oz tins tomatoes', '2 × 14 oz tins', '2 × 400 g tins', 'tomatoes'],
  ['1 (14-ounce/400-gram) can corn', '1 × 14 oz can', '1 × 395 g can', 'corn'],
  ['2-15 oz. cans beans', '2 × 15 oz cans', '2 × 425 g cans', 'beans'],
  ['1 - 8oz pkg cream cheese', '1 × 8 oz pkg', '1 × 225 g pkg', 'cream cheese'],
  ['14-15 oz can beans', '14–15 oz', '395–425 g', 'can beans'],
  ['Oil, about 2 cups', 'about 2 cups', 'about 475 ml', 'Oil'],
  ['2 cans 400 g beans', '2 × 14 oz cans', '2 × 400 g cans', 'beans'],
  ['1 &1/2 cups rice', '1½ cups', '355 ml', 'rice'],
  ['400g tin tomatoes', '1 × 14 oz tin', '1 × 400 g tin', 'tomatoes'],
  ['2 cans (400 ml each) milk', '2 × 13½ fl oz cans', '2 × 400 ml cans', 'milk'],
  ['a couple of carrots', '2', '2', 'carrots'],
  ['2% milk', '', '', '2% milk'],
  ['1 cup 2% milk', '1 cup', '235 ml', '2% milk'],
  ['WD-40', '', '', 'WD-40'],
  ['2x milk', '2', '2', 'milk'],
  // What pages may say to do harm stays words.
  ['1e999 cups sugar', '', '', '1e999 cups sugar'],
  ['99999999999999999999 g salt', '', '', '99999999999999999999 g salt'],
  ['1/0 cup milk', '', '', '1/0 cup milk'],
  ['<script>alert(1)</script>', '', '', '<script>alert(1)</script>'],
])('%s', (text, us, metric, name, preparation = null as never) => {
  const read = readIngredient({ text, group: null }, 'us')
  const amounts = [shown(read.amount, name, 'us'), shown(read.amount, name, 'metric')]
  expect([...amounts, read.text, read.preparation]).toEqual([us, metric, name, preparation])
})

test('what a recipe says in words follows its servings', () => {
  const scaled = ['half a lemon', 'two eggs', '2 x 400 g tins beans'].map((text) => {
    const { amount, text: name } = readIngredient({ text, group: null }, 'metric')
    return shown(amount, name, 'metric', 2)
  })
  expect(scaled).toEqual(['1', '4', '4 × 400 g tins'])
})
