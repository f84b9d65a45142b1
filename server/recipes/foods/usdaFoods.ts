/*
 * Turns a table kept as text into food records as soon as the module is loaded. Each line is split
 * into a number, a name and two groups of figures, and the figures are then assigned to nutrients
 * purely by their position. The records have no portions: `foods.ts` adds those for the numbers
 * that its kitchen list refers to and drops the other records, so a new line here needs one there
 * too.
 */
import type { FoodRecord } from '@fendles/core/recipes/records/recordContents'

/**
 * The records share this one object, so changing it through one food would change it for all of
 * them.
 */
const SOURCE = {
  dataset: 'USDA National Nutrient Database for Standard Reference',
  version: '28',
  url: 'https://fdc.nal.usda.gov',
}

/**
 * Foods that are missing from the Indian Food Composition Tables or have implausible values there. Each line contains
 * the food's number in the USDA tables, its name, and the contents of 100 g:
 * kilocalories, protein, carbohydrates, fat | saturated fat, cholesterol, sodium, fibre, sugars, calcium, iron, potassium
 */
const FOODS = `
  1001  Butter, salted               717 0.85 0.06 81.11   | 51.368 215 643 0 0.06 24 0.02 24
  1145  Butter, unsalted             717 0.85 0.06 81.11   | 51.368 215 11 0 0.06 24 0.02 24
  1077  Milk, whole                  61 3.15 4.8 3.25      | 1.865 10 43 0 5.05 113 0.03 132
  1088  Buttermilk                   40 3.31 4.79 0.88     | 0.548 4 190 0 4.79 116 0.05 151
  1053  Cream, heavy                 340 2.84 2.74 36.08   | 23.032 113 27 0 2.92 66 0.1 95
  1056  Cream, sour                  198 2.44 4.63 19.35   | 10.14 59 31 0 3.41 101 0.07 125
  1116  Yoghurt, plain, whole milk   61 3.47 4.66 3.25     | 2.096 13 46 0 4.66 121 0.05 155
  1256  Yoghurt, Greek, nonfat       59 10.19 3.6 0.39     | 0.117 5 36 0 3.24 110 0.07 141
  1293  Yoghurt, Greek, whole milk   97 9 3.98 5               | 2.395 13 35 0 4 100 0 141
  1009  Cheese, cheddar              404 22.87 3.09 33.31  | 18.867 99 653 0 0.48 710 0.14 76
  1017  Cheese, cream                350 6.15 5.52 34.44   | 20.213 101 314 0 3.76 97 0.11 132
  1019  Cheese, feta                 264 14.21 4.09 21.28  | 14.946 89 917 0 4.09 493 0.65 62
  1023  Cheese, gruyere              413 29.81 0.36 32.34  | 18.913 110 714 0 0.36 1011 0.17 81
  1026  Cheese, mozzarella           300 22.17 2.19 22.35  | 13.152 79 627 0 1.03 505 0.44 76
  1033  Cheese, parmesan             392 35.75 3.22 25.83  | 16.41 68 1376 0 0.8 1184 0.82 92
  1036  Cheese, ricotta              174 11.26 3.04 12.98  | 8.295 51 84 0 0.27 207 0.38 105
  2047  Salt                         0 0 0 0               | 0 0 38758 0 0 24 0.33 8
  2048  Vinegar                      21 0 0.93 0           | 0 0 5 0 0.4 7 0.2 73
  2069  Vinegar, balsamic            88 0.49 17.03 0       | 0 - 23 - 14.95 27 0.72 112
  2050  Vanilla extract              288 0.06 12.65 0.06   | 0.01 0 9 0 12.65 11 0.12 148
  2010  Cinnamon, ground             247 3.99 80.59 1.24   | 0.345 0 10 53.1 2.17 1002 8.32 431
  2028  Paprika                      282 14.14 53.99 12.89 | 2.14 0 68 34.9 10.34 229 21.14 2280
  2027  Oregano, dried               265 9 68.92 4.28      | 1.551 0 25 42.5 4.09 1597 36.8 1260
  2044  Basil, fresh                 23 3.15 2.65 0.64     | 0.041 0 4 1.6 0.3 177 3.17 295
  2049  Thyme, fresh                 101 5.56 24.45 1.68     | 0.467 0 9 14 - 405 17.45 609
  2063  Rosemary, fresh              131 3.31 20.7 5.86      | 2.838 0 26 14.1 - 317 6.65 668
  2046  Mustard, prepared            60 3.74 5.83 3.34     | 0.214 0 1104 4 0.92 63 1.61 152
  4025  Mayonnaise                   680 0.96 0.57 74.85   | 11.703 42 635 0 0.57 8 0.21 20
  4053  Oil, olive                   884 0 0 100           | 13.808 0 2 0 0 1 0.56 1
  4582  Oil, canola                  884 0 0 100           | 7.365 0 0 0 0 0 0 0
  5062  Chicken breast, skinless     120 22.5 0 2.62       | 0.563 73 45 0 0 5 0.37 334
  5096  Chicken thigh, skinless      121 19.66 0 4.12      | 1.054 94 95 0 0 7 0.81 242
  6194  Chicken stock                6 0.64 0.44 0.21      | - - 371 0 - 4 0.07 -
  10219 Pork, ground                 263 16.88 0 21.19     | 7.87 72 56 0 0 14 0.88 287
  10123 Bacon                        393 13.66 0 37.13     | - - 751 0 - - - -
  11246 Leeks                        61 1.5 14.15 0.3        | 0.04 0 20 1.8 3.9 59 2.1 180
  11531 Tomatoes, canned             17 0.79 3.47 0.25     | - 0 - 1.9 - 33 0.57 191
  11887 Tomato paste                 82 4.32 18.91 0.47    | 0.1 0 59 4.1 12.18 36 2.98 1014
  11935 Ketchup                      101 1.04 27.4 0.1     | 0.014 0 907 0.3 21.28 15 0.35 281
  12118 Coconut milk                 197 2.02 2.81 21.33   | 18.915 0 13 - - 18 3.3 220
  15015 Cod, Atlantic                82 17.81 0 0.67       | 0.131 43 54 0 0 16 0.38 413
  15236 Salmon, Atlantic             208 20.42 0 13.42     | 3.05 55 59 0 0 9 0.34 363
  16051 Beans, white, canned         114 7.26 21.2 0.29    | 0.075 0 - 4.8 - 73 2.99 454
  16098 Peanut butter                598 22.21 22.31 51.36 | 10.325 0 426 5 10.49 49 1.74 558
  16112 Miso                         198 12.79 25.37 6.01  | 1.025 0 3728 5.4 6.2 57 2.49 210
  16123 Soy sauce                    53 8.14 4.93 0.57     | 0.073 0 5493 0.8 0.4 33 1.45 435
  16126 Tofu, firm                   144 17.27 2.78 8.72   | 1.261 0 14 2.3 - 683 2.66 237
  16359 Chickpeas, canned            139 7.05 22.53 2.77   | - 0 - - - 43 1.07 -
  18069 Bread, white                 266 8.85 49.42 3.33   | 0.698 0 490 2.7 5.67 144 3.61 126
  18079 Breadcrumbs, dry             395 13.35 71.98 5.3   | 1.203 0 732 4.5 6.2 183 4.83 196
  18369 Baking powder                53 0 27.7 0           | 0 0 10600 0.2 0 5876 11.02 20
  18372 Baking soda                  0 0 0 0               | 0 0 27360 0 0 0 0 0
  18375 Yeast, dry                   325 40.44 41.22 7.61  | 1.001 0 51 26.9 0 30 2.17 955
  19165 Cocoa powder                 228 19.6 57.9 13.7    | 8.07 0 21 37 1.75 128 13.86 1524
  19296 Honey                        304 0.3 82.4 0        | 0 0 4 0.2 82.12 6 0.42 52
  19334 Sugar, brown                 380 0.12 98.09 0      | 0 0 28 0 97.02 83 0.71 133
  19335 Sugar, white                 387 0 99.98 0         | 0 0 1 0 99.8 1 0.05 2
  19336 Sugar, powdered              389 0 99.77 0         | 0 0 2 0 97.81 1 0.06 2
  19353 Maple syrup                  260 0.04 67.04 0.06   | 0.007 0 12 0 60.46 102 0.11 212
  19904 Chocolate, dark              598 7.79 45.9 42.63   | 24.489 3 20 10.9 23.99 73 11.9 715
  23572 Beef, ground                 254 17.17 0 20        | 7.581 71 66 0 0 18 1.94 270
  20027 Cornstarch                   381 0.26 91.27 0.05   | 0.009 0 9 0.9 0 2 0.47 3
  20038 Oats                         389 16.89 66.27 6.9   | 1.217 0 2 10.6 - 54 4.72 429
  20045 Rice, white, cooked          130 2.69 28.17 0.28   | 0.077 0 1 0.4 0.05 10 1.2 35
  20081 Flour, wheat                 364 10.33 76.31 0.98  | 0.155 0 2 2.7 0.27 15 4.64 107
  20120 Pasta, dry                   371 13.04 74.67 1.51  | 0.277 0 6 3.2 2.67 21 3.3 223
  14429 Water                        0 0 0 0               | 0 0 4 0 0 3 0 0
  14106 Wine, white                  82 0.07 2.6 0         | 0 0 5 0 0.96 9 0.27 71
  14096 Wine, red                    85 0.07 2.61 0        | 0 0 4 0 0.62 8 0.46 127
`

/**
 * The text starts and ends with a line break. Without `trim`, the empty first and last lines would
 * become records with no name and NaN as their id.
 */
export const usdaFoods: readonly Omit<FoodRecord, 'portions'>[] = FOODS.trim()
  .split('\n')
  .map(readFood)

/**
 * A line that doesn't have the expected form causes no error here. It gives a record with the id
 * NaN, and `foods.ts` then throws when the kitchen list asks for the missing number.
 */
function readFood(line: string): Omit<FoodRecord, 'portions'> {
  // The name can't contain digits, because the first digit after it starts the figures. Spaces and
  // commas are fine: "Butter, salted" is followed by "717 0.85 0.06 81.11". The lazy third group
  // leaves the padding before the bar to `\s*`, so that it doesn't turn into empty figures. A "-"
  // in place of a figure works only after the bar.
  const [, id, name = '', main = '', label = ''] =
    /^\s*(\d+)\s+(\D+?)\s+([\d. ]+?)\s*\| (.+)$/.exec(line) ?? []
  // Carbohydrates come before fat: the line for leeks has "61 1.5 14.15 0.3", so 14.15 g of
  // carbohydrates and 0.3 g of fat. Calories are taken as written, not compared with the nutrients
  // as for Indian foods.
  const [calories, protein, carbs, fat] = figuresIn(main)
  // Nothing is converted, so the figures must already have the units of the Indian records: grams
  // for saturated fat, fibre and sugars, milligrams for the other five. Salted butter starts with
  // "51.368 215 643", which gives 215 mg of cholesterol and 643 mg of sodium. Leaving out a figure
  // would shift those after it, so a gap needs a "-".
  const [saturatedFat, cholesterol, sodium, fiber, sugars, calcium, iron, potassium] =
    figuresIn(label)
  // The ids in this table are below 100,000, while Indian foods get ids above that ("G017" becomes
  // 700017), so the two can't clash when `foods.ts` compares ids.
  return {
    id: Number(id),
    name,
    source: SOURCE,
    per100g: {
      calories,
      protein,
      carbs,
      fat,
      saturatedFat,
      cholesterol,
      sodium,
      fiber,
      sugars,
      calcium,
      iron,
      potassium,
    },
  }
}

/** "-" means that the tables have no value. */
function figuresIn(text: string): (number | null)[] {
  // Null keeps an unknown value apart from a 0: "0 - 23" for balsamic vinegar means no saturated
  // fat, unknown cholesterol and 23 mg of sodium. Figures need exactly one space between them,
  // since a second one would add an empty figure, which `Number` reads as 0, and move the rest by
  // one place.
  return text.split(' ').map((figure) => (figure === '-' ? null : Number(figure)))
}
