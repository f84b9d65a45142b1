import { expect, test } from 'vitest'
import { readFetched } from '../../links/readFetched'
import type { FoundRecipe } from './foundRecipe'
import { recipesInText } from './recipesInText'

const inShort = ({ title, servings, totalMinutes, ingredients, steps }: FoundRecipe) => [
  [title, servings, totalMinutes].filter((part) => part !== null).join(', '),
  ingredients.map(({ text, group }) => (group ? `${group}: ${text}` : text)).join(' | '),
  steps.join(' | '),
]

test.each<[string, string, string[][]]>([
  [
    'another heading between the name and "Ingredients"',
    '## Bread\n### Description\nSoft.\n### Ingredients\n- 1 egg\n### Method\n1. Bake it.',
    [['Bread', '1 egg', 'Bake it.']],
  ],
  [
    'a remark as a heading above the ingredients, their number, and an encoded amount',
    '# BLT dip\n### So easy!\n### Ingredients: 3\n#### Ingredients\n- &frac12; tsp salt\n- 1 cup mayo\n#### Method\n1. Mix it.\n2. (Picture: dip.jpg)',
    [['BLT dip', '1/2 tsp salt | 1 cup mayo', 'Mix it.']],
  ],
  [
    'a name like a remark, in a book',
    '# Our book\n## Best brownies!\n### Ingredients\n- 1 egg\n### Method\n1. Bake it.\n## Soup\n### Ingredients\n- 1 leek\n### Method\n1. Boil it.',
    [
      ['Best brownies', '1 egg', 'Bake it.'],
      ['Soup', '1 leek', 'Boil it.'],
    ],
  ],
  [
    'the ingredients in two systems of units',
    '# Scones\n## Ingredients\n### Imperial\n- 8 oz flour\n- 2 oz butter\n### Metric\n- 225 g flour\n- 55 g butter\n## Method\n1. Bake it.',
    [['Scones', '8 oz flour | 2 oz butter', 'Bake it.']],
  ],
  [
    'lists named in brackets, and a part with other words below the method',
    '# Torte\n## Ingredients (lemon)\n- 5 eggs\n- 1 lemon\n## Ingredients (chocolate)\n- 5 eggs\n- 1 cup cocoa\n## Method\n1. Bake it.\n## Optional glaze\n- 2 oz sugar\n\nMix and pour over the cake.',
    [
      [
        'Torte',
        'lemon: 5 eggs | lemon: 1 lemon | chocolate: 5 eggs | chocolate: 1 cup cocoa | Optional glaze: 2 oz sugar',
        'Bake it. | Mix and pour over the cake.',
      ],
    ],
  ],
  [
    'parts that have their own ingredients and instructions',
    '# Cookies\n## Cookie Ingredients\n- 1 cup butter\n- 2 cups flour\n### Cookie Instructions\n1. Bake for 10 minutes.\n## Frosting Ingredients\n- 1 cup sugar\n- 2 tbsp milk\n### Frosting Instructions\n1. Beat until creamy.',
    [
      [
        'Cookies',
        'Cookie Ingredients: 1 cup butter | Cookie Ingredients: 2 cups flour | Frosting Ingredients: 1 cup sugar | Frosting Ingredients: 2 tbsp milk',
        'Bake for 10 minutes. | Beat until creamy.',
      ],
    ],
  ],
  [
    'spelled servings, two foods with dashes in a line, and sizes in inches',
    'Pain de viande\nPour six personnes\n\n-1 lb beef -1 1/2 tsp salt\n-1 red pepper, 1/3" diced\n\nMix it all.\n1" thick, brush with milk\nBake for 1 hour.',
    [
      [
        'Pain de viande, Pour six personnes',
        '1 lb beef | 1 1/2 tsp salt | 1 red pepper, 1/3" diced',
        'Mix it all. | 1" thick, brush with milk | Bake for 1 hour.',
      ],
    ],
  ],
  [
    'a number of pieces below the name',
    'Taler\nfür 12 Stück\n\n500 g Mehl\n100 g Butter\n2 Eier\n\nTeig kneten.\n25 Minuten backen.',
    [
      [
        'Taler, für 12 Stück',
        '500 g Mehl | 100 g Butter | 2 Eier',
        'Teig kneten. | 25 Minuten backen.',
      ],
    ],
  ],
  [
    'a number of pieces next to the name, and one next to a food',
    'Fish pies (6 pieces)\n\nCod fillet (4 pieces)\n500 g potatoes\n2 eggs\n\nBoil the potatoes and eggs.\nBake with the cod for 20 minutes.',
    [
      [
        'Fish pies, 6 pieces',
        'Cod fillet (4 pieces) | 500 g potatoes | 2 eggs',
        'Boil the potatoes and eggs. | Bake with the cod for 20 minutes.',
      ],
    ],
  ],
  [
    'several foods in a line, some without an amount or with a remark, and a part in a single line',
    `Beef stew

1 lb stewing beef
1 onion, 2 carrots, finely chopped
1 pint stock, 2 tbsp tomato puree, Worcester sauce, bay leaf
dumplings: 4 oz self raising flour, 2 oz suet, pinch salt

Brown the beef and onions, then add the stock.
Simmer for 2 hours.`,
    [
      [
        'Beef stew',
        '1 lb stewing beef | 1 onion | 2 carrots, finely chopped | 1 pint stock | 2 tbsp tomato puree | Worcester sauce | bay leaf | dumplings: 4 oz self raising flour | dumplings: 2 oz suet | dumplings: pinch salt',
        'Brown the beef and onions, then add the stock. | Simmer for 2 hours.',
      ],
    ],
  ],
  [
    'foods without an amount at the end of the list, with a sentence in brackets',
    `Quick curry

1 onion
2 tomatoes
Curry powder (whatever you have. I like it hot)
Plain yoghurt and/or coconut milk

Fry the onion, then add the tomatoes. Simmer for 10 minutes.`,
    [
      [
        'Quick curry',
        '1 onion | 2 tomatoes | Curry powder (whatever you have. I like it hot) | Plain yoghurt and/or coconut milk',
        'Fry the onion, then add the tomatoes. Simmer for 10 minutes.',
      ],
    ],
  ],
  [
    'foods in sentences, with dots behind them or a remark before them',
    'Cabbage rolls\n\nBrown 1 lb of ground beef… season it with salt.\nBoil 2 cups brown (or white) rice and a head of cabbage.\nStir in 2 heaping tbsp of flour.\nPour 1 can tomato sauce over a cabbage roll… and bake for 30 minutes.',
    [
      [
        'Cabbage rolls',
        '1 lb ground beef | 2 cups brown rice | 1 head cabbage | 2 tbsp flour | 1 can tomato sauce',
        'Brown 1 lb of ground beef… season it with salt. | Boil 2 cups brown (or white) rice and a head of cabbage. | Stir in 2 heaping tbsp of flour. | Pour 1 can tomato sauce over a cabbage roll… and bake for 30 minutes.',
      ],
    ],
  ],
  [
    'servings and a time that read like an instruction',
    'Buns\nMakes 12 buns, about 3 hours\n\n500 g flour\n2 eggs\n\nKnead it.\nBake it.',
    [['Buns, Makes 12 buns', '500 g flour | 2 eggs', 'Knead it. | Bake it.']],
  ],
  [
    'headings in Hindi, with vowel signs',
    '# दाल तड़का\n## सामग्री\n- १ कप तूर दाल\n- २ चम्मच घी\n## विधि\n1. दाल को घी में पकाएँ।',
    [['दाल तड़का', '१ कप तूर दाल | २ चम्मच घी', 'दाल को घी में पकाएँ।']],
  ],
  [
    'headings, parts, and other text below the recipe',
    `# Lemon cake
Serves 8 · Prep 20 min · Bake 1 h

My grandmother’s. She never measured.
## Ingredients
- 200 g **butter**
- [ ] 3 eggs
### For the icing
- 100 g icing sugar
## Method
1. Whisk butter and eggs.
### Icing
2. Stir the sugar in.
## Shopping tomorrow
- milk`,
    [
      [
        'Lemon cake, Serves 8, 80',
        '200 g butter | 3 eggs | icing: 100 g icing sugar',
        'Whisk butter and eggs. | Stir the sugar in.',
      ],
    ],
  ],
  [
    'dictated text',
    'This is Mum’s crumble. You need 6 apples and 100 grams of butter and 200 grams of flour. Peel the apples. Rub the butter into the flour. Bake it at 180 for 40 minutes.',
    [
      [
        'This is Mum’s crumble',
        '6 apples | 100 grams butter | 200 grams flour',
        'You need 6 apples and 100 grams of butter and 200 grams of flour. | Peel the apples. | Rub the butter into the flour. | Bake it at 180 for 40 minutes.',
      ],
    ],
  ],
  [
    'dictated text that begins with the foods',
    'For the chili you need a pound of beef, one onion and two cans of beans. Brown the beef with the onion, throw in the rest and let it simmer for an hour.',
    [
      [
        '',
        '1 pound beef | 1 onion | 2 cans beans',
        'For the chili you need a pound of beef, one onion and two cans of beans. | Brown the beef with the onion, throw in the rest and let it simmer for an hour.',
      ],
    ],
  ],
  [
    'an article copied with its recipe card, whose pictures are described',
    `## A good dressing
[Ingredients: soy sauce, oil](https://page.test/soy.jpg)
- Use light soy sauce.
## Smashed cucumber
Leave it to chill before serving!
### Ingredients
- 1 large cucumber
- 1 tbsp soy sauce
### Instructions
- Smash the cucumber and add the sauce.`,
    [
      [
        'Smashed cucumber',
        '1 large cucumber | 1 tbsp soy sauce',
        'Smash the cucumber and add the sauce.',
      ],
    ],
  ],
  [
    'no formatting',
    'Pancakes\nIngredients\n2 dl flour\nasparagus tips\n4 dl milk\nSteps\nMix flour and milk\nFry in butter',
    [['Pancakes', '2 dl flour | asparagus tips | 4 dl milk', 'Mix flour and milk | Fry in butter']],
  ],
  [
    'a pasted recipe card, with buttons for more servings in its heading',
    '## Ragu\nServings 4\n### Ingredients **1x** **2x**\n#### Sauce\n- 1 tbsp oil\n- 8 oz pork\n### Instructions\n- Fry the pork in oil.\n### Nutrition\nServing: 1g',
    [['Ragu, Servings 4', 'Sauce: 1 tbsp oil | Sauce: 8 oz pork', 'Fry the pork in oil.']],
  ],
  [
    'a link above the recipe, and no capital letters',
    'https://page.test/soup\n\nlentil soup\nfor 4\ningredients\n1 onion\nsteps\nchop the onion, fry it\nfor 5 min\nblend',
    [['lentil soup, for 4', '1 onion', 'chop the onion, fry it for 5 min | blend']],
  ],
  [
    'all ingredients in one line, some without an amount',
    'Hefezopf\nZutaten:\n500g Mehl, 80-100g Zucker, 2 Eier, 100g Fett (Butter, Margarine), Salz, 150ml Milch, Rosinen\nZubereitung\nAlles verkneten.',
    [
      [
        'Hefezopf',
        '500g Mehl | 80-100g Zucker | 2 Eier | 100g Fett (Butter, Margarine) | Salz | 150ml Milch | Rosinen',
        'Alles verkneten.',
      ],
    ],
  ],
  [
    'a line of ingredients for each part',
    'Quiche\nTeig: 250 g Mehl, 125 g Butter, 1 Ei, Salz\nFüllung: 3 Eier, 200 ml Sahne, 150 g Käse\nTeig kneten, 30 min kalt stellen.\nFüllung verrühren, 35 min backen.',
    [
      [
        'Quiche',
        'Teig: 250 g Mehl | Teig: 125 g Butter | Teig: 1 Ei | Teig: Salz | Füllung: 3 Eier | Füllung: 200 ml Sahne | Füllung: 150 g Käse',
        'Teig kneten, 30 min kalt stellen. | Füllung verrühren, 35 min backen.',
      ],
    ],
  ],
  [
    'the amount after the first food, and an oven temperature without a degree sign',
    'Roast lamb\n\nLamb shoulder about 2kg (bone in)\n1 head garlic\n300 ml wine\n1 kg potatoes\n\nOven 220C / gas 7. Roast the lamb with garlic, potatoes and wine for 4 hours.',
    [
      [
        'Roast lamb',
        'Lamb shoulder about 2kg (bone in) | 1 head garlic | 300 ml wine | 1 kg potatoes',
        'Oven 220C / gas 7. Roast the lamb with garlic, potatoes and wine for 4 hours.',
      ],
    ],
  ],
  [
    'names of parts in capitals',
    'Rouladen\nZutaten\n\nFLEISCH\n4 Rouladen\nSalz\n\nROTKOHL\nKopf Rotkohl (ca. 800 g)\n1 Apfel\n\nZubereitung\nAlles schmoren.',
    [
      [
        'Rouladen',
        'FLEISCH: 4 Rouladen | FLEISCH: Salz | ROTKOHL: Kopf Rotkohl (ca. 800 g) | ROTKOHL: 1 Apfel',
        'Alles schmoren.',
      ],
    ],
  ],
  [
    'a part whose name is between two empty lines',
    'Lime cake\n\n250 g flour\n4 eggs\n\nLime cheese frosting\n\n100 g butter\n200 g cheese\n\nMix the flour and eggs and bake for 30 minutes.\nBeat the butter with the cheese.',
    [
      [
        'Lime cake',
        '250 g flour | 4 eggs | Lime cheese frosting: 100 g butter | Lime cheese frosting: 200 g cheese',
        'Mix the flour and eggs and bake for 30 minutes. | Beat the butter with the cheese.',
      ],
    ],
  ],
  [
    'foods without amounts in capital letters',
    'GOULASH\n\n500 G BEEF\nCARAWAY\nPAPRIKA\n2 ONIONS\n\nFRY IT ALL AND SIMMER FOR 2 HOURS.',
    [
      [
        'GOULASH',
        '500 G BEEF | CARAWAY | PAPRIKA | 2 ONIONS',
        'FRY IT ALL AND SIMMER FOR 2 HOURS.',
      ],
    ],
  ],
  [
    'an abbreviated food',
    'Chicken pie\n\n500 g chicken\nEVOO\nSalt\n1 onion\n\nFry the chicken and the onion for 10 minutes.',
    [
      [
        'Chicken pie',
        '500 g chicken | EVOO | Salt | 1 onion',
        'Fry the chicken and the onion for 10 minutes.',
      ],
    ],
  ],
  [
    'a food above a line with several others',
    'Biscotti\n\n3 cups flour\n¾ tsp salt\n4 eggs, 2 egg yolks\n\nMix the flour with the eggs and bake for 30 minutes.',
    [
      [
        'Biscotti',
        '3 cups flour | ¾ tsp salt | 4 eggs | 2 egg yolks',
        'Mix the flour with the eggs and bake for 30 minutes.',
      ],
    ],
  ],
  [
    'servings with a symbol, right above the foods',
    'Banana bread\n🍽️ Servings: 1 cake\n3 bananas\n2 cups flour\n\nMash the bananas, add the flour and bake for 1 hour.',
    [
      [
        'Banana bread, Servings: 1 cake',
        '3 bananas | 2 cups flour',
        'Mash the bananas, add the flour and bake for 1 hour.',
      ],
    ],
  ],
  [
    'a second name and a time above a food without an amount',
    'Tomato soup\nCreamy tomato soup\nPrep time: 15 min\n\nOlive oil\n2 onions\n1 kg tomatoes\n\nFry the onions, add the tomatoes and simmer for 20 minutes.',
    [
      [
        'Tomato soup',
        'Creamy tomato soup | Olive oil | 2 onions | 1 kg tomatoes',
        'Fry the onions, add the tomatoes and simmer for 20 minutes.',
      ],
    ],
  ],
  [
    'a second name and a story above foods without a heading',
    'Cinnamon rolls\n\nThe best cinnamon rolls\n\nMom would drizzle the glaze over the rolls while they were still steaming.\n\n500 g flour\n2 eggs\n\nMethod\n\nKnead the dough and bake it for 25 minutes.',
    [['Cinnamon rolls', '500 g flour | 2 eggs', 'Knead the dough and bake it for 25 minutes.']],
  ],
  [
    'two dishes, the first without amounts',
    'Tomato salad\ntomatoes\nmozzarella\n\nSlice the tomatoes and the mozzarella.\n\nPancakes\n2 eggs\n200 g flour\n\nWhisk everything and fry for 2 minutes.',
    [
      ['Tomato salad', 'tomatoes | mozzarella', 'Slice the tomatoes and the mozzarella.'],
      ['Pancakes', '2 eggs | 200 g flour', 'Whisk everything and fry for 2 minutes.'],
    ],
  ],
  [
    'two dishes, the first with a step that doesn’t begin or end with a verb',
    'Butterplätzchen\n600 g Mehl\n400 g Butter\n200 g Zucker\n\nAlles verkneten, 1 Std kalt stellen, 180° 10 Min\n\nVanillekipferl\n280 g Mehl\n210 g Butter\n80 g Zucker\n\nAlles kneten und 12 Min backen.',
    [
      [
        'Butterplätzchen',
        '600 g Mehl | 400 g Butter | 200 g Zucker',
        'Alles verkneten, 1 Std kalt stellen, 180° 10 Min',
      ],
      [
        'Vanillekipferl',
        '280 g Mehl | 210 g Butter | 80 g Zucker',
        'Alles kneten und 12 Min backen.',
      ],
    ],
  ],
  [
    'a second list below the first steps, with a long heading',
    'Rouladen\n\nZutaten für den Sud:\n½ l Brühe\n\nDie Brühe aufkochen.\n\nZutaten für Rouladen mit Füllung aus Trockenobst (für 4-6 Personen):\n10 Rouladen\n5 Feigen\n\nDie Feigen würfeln und die Rouladen damit füllen.',
    [
      [
        'Rouladen, für 4-6 Personen',
        'Sud: ½ l Brühe | 10 Rouladen | 5 Feigen',
        'Die Brühe aufkochen. | Die Feigen würfeln und die Rouladen damit füllen.',
      ],
    ],
  ],
  [
    'the steps above the ingredients',
    '# Leek soup\n## Method\nBoil the leek for an hour.\n## Ingredients\n1 leek\n1 l stock',
    [['Leek soup', '1 leek | 1 l stock', 'Boil the leek for an hour.']],
  ],
  [
    'a table of ingredients',
    '# Donburi\n## Zutaten\n| Menge | Zutat |\n| --- | --- |\n| 2 | Eier |\n| 5 EL | Sojasauce |\n## Zubereitung\n1. Eier verquirlen.',
    [['Donburi', '2 Eier | 5 EL Sojasauce', 'Eier verquirlen.']],
  ],
  [
    'the checkboxes of the page that it was copied from',
    'Lasagne\nZutaten\n▢750 g Spinat\n▢2 Zehen Knoblauch\nAnleitung\nSpinat hacken.',
    [['Lasagne', '750 g Spinat | 2 Zehen Knoblauch', 'Spinat hacken.']],
  ],
  [
    'amounts and foods on lines of their own, below the icons and the servings field of a page',
    'Burger\nZutaten\nFür 1 Portion\n\ue932\n1\n\ue933\n200 g\nHackfleisch\n1 EL\nÖl\n2 EL\nButter\nSalz\nZubereitung\nHackfleisch braten.',
    [
      [
        'Burger, Für 1 Portion',
        '200 g Hackfleisch | 1 EL Öl | 2 EL Butter | Salz',
        'Hackfleisch braten.',
      ],
    ],
  ],
  [
    'neither headings nor full stops',
    'Lasagne\nMakes 2 pies (8 slices each)\n500 g mince\n1 onion\n12 lasagne sheets\n\nBrown the mince, 10 min\nMake a sauce\nLayer it all, bake 40 min',
    [
      [
        'Lasagne, Makes 2 pies (8 slices each)',
        '500 g mince | 1 onion | 12 lasagne sheets',
        'Brown the mince, 10 min | Make a sauce | Layer it all, bake 40 min',
      ],
    ],
  ],
  [
    'three recipes whose steps have no full stops',
    `Scones
Ingredients
225 g flour
Method
Rub butter into flour
Bake 12 mins

Lemon curd
Ingredients
4 lemons
Method
Melt butter with sugar
Lemons in
Leek soup
Serves 4
Ingredients
3 leeks
Method
Blend`,
    [
      ['Scones', '225 g flour', 'Rub butter into flour | Bake 12 mins'],
      ['Lemon curd', '4 lemons', 'Melt butter with sugar | Lemons in'],
      ['Leek soup, Serves 4', '3 leeks', 'Blend'],
    ],
  ],
  [
    'a name like a sentence, above everything that a page says about the dish',
    `Slow moussaka...
Course: MainCuisine: GreekServings
4
servingsPrep time
30
minutesCooking time
7
hoursCalories
606
kcalAubergines and lamb below a thick white sauce.
Ingredients
2 aubergines
500 g lamb mince
Directions
Brown the lamb mince.`,
    [['Slow moussaka', '2 aubergines | 500 g lamb mince', 'Brown the lamb mince.']],
  ],
  [
    'three recipes with neither headings nor full stops, and steps without a verb',
    `Best brownies ever!
200 g chocolate
3 eggs
100 g flour

350F oven
Chocolate in a bowl, then eggs
Fold in flour
180 for 25 mins

Roast chicken
1 chicken
2 lemons
50 g butter
1 tin of stock

Butter all over the chicken
Roast 1 hr, baste every 20 mins
Rest 15 mins
Lemon + salt

thai curry
4 chicken thighs
1 tin coconut milk
2 tbsp curry paste

1. paste in hot pan 2 mins
2. coconut milk in
3. chicken, 10 mins`,
    [
      [
        'Best brownies ever',
        '200 g chocolate | 3 eggs | 100 g flour',
        '350F oven | Chocolate in a bowl, then eggs | Fold in flour | 180 for 25 mins',
      ],
      [
        'Roast chicken',
        '1 chicken | 2 lemons | 50 g butter | 1 tin of stock',
        'Butter all over the chicken | Roast 1 hr, baste every 20 mins | Rest 15 mins | Lemon + salt',
      ],
      [
        'thai curry',
        '4 chicken thighs | 1 tin coconut milk | 2 tbsp curry paste',
        'paste in hot pan 2 mins | coconut milk in | chicken, 10 mins',
      ],
    ],
  ],
  [
    'French steps, and no headings',
    `Gratin
1 kg pommes de terre
50 cl crème
1 gousse d’ail

Beurrer le plat et frotter à l’ail
Mettre les pommes de terre
Battre la crème
Cuire 1 h`,
    [
      [
        'Gratin',
        '1 kg pommes de terre | 50 cl crème | 1 gousse d’ail',
        'Beurrer le plat et frotter à l’ail | Mettre les pommes de terre | Battre la crème | Cuire 1 h',
      ],
    ],
  ],
  [
    'servings in brackets after the name, with and without "people"',
    `# Curry (for 2)
## Ingredients
- 1 onion
## Method
Fry the onion.
# Dal (4 people)
## Ingredients
- 200 g lentils
## Method
Boil the lentils.`,
    [
      ['Curry, for 2', '1 onion', 'Fry the onion.'],
      ['Dal, 4 people', '200 g lentils', 'Boil the lentils.'],
    ],
  ],
  [
    'foods without an amount, between others and at the end',
    `Gulasch für 4 Personen
1 kg Rindfleisch
3 Zwiebeln
Schuss Essig
etwas Majoran
1/2 l Brühe
Saft von 1 Zitrone
Salz und Pfeffer

Zwiebeln in Öl dünsten
Fleisch und Brühe dazu, 2 Std. kochen`,
    [
      [
        'Gulasch, für 4 Personen',
        '1 kg Rindfleisch | 3 Zwiebeln | Schuss Essig | etwas Majoran | 1/2 l Brühe | Saft von 1 Zitrone | Salz und Pfeffer',
        'Zwiebeln in Öl dünsten | Fleisch und Brühe dazu, 2 Std. kochen',
      ],
    ],
  ],
  [
    'foods that begin with "min", as in "minutes"',
    'Kofta\n500g minced beef\n2 mint sprigs\n1 lemon\nFry the beef for 5 minutes, then add mint and lemon.',
    [
      [
        'Kofta',
        '500g minced beef | 2 mint sprigs | 1 lemon',
        'Fry the beef for 5 minutes, then add mint and lemon.',
      ],
    ],
  ],
  [
    'a heading that begins like a time: "12 mini quiches"',
    'Soup\n## Ingredients\n- 200 g peas\n## Method\n- Boil them.\n## 12 mini quiches for Sunday\nSee above.',
    [['Soup', '200 g peas', 'Boil them.']],
  ],
  [
    'two parts whose names are plain lines',
    `Sourdough

Levain
50 g starter
50 g rye

Dough
450 g flour
10 g salt

Mix starter and rye, and wait 8 hours. Add the flour and salt, and bake.`,
    [
      [
        'Sourdough',
        'Levain: 50 g starter | Levain: 50 g rye | Dough: 450 g flour | Dough: 10 g salt',
        'Mix starter and rye, and wait 8 hours. Add the flour and salt, and bake.',
      ],
    ],
  ],
  [
    'two dishes of a dinner that mention each other',
    `Roast chicken
1 chicken
1 lemon

Roast for 90 minutes. Put the potatoes with herb crust below it.

Potatoes with herb crust
1 kg potatoes
2 tbsp oil
4 tbsp parsley

Roast for an hour. Pour the fat over the roast chicken.`,
    [
      [
        'Roast chicken',
        '1 chicken | 1 lemon',
        'Roast for 90 minutes. Put the potatoes with herb crust below it.',
      ],
      [
        'Potatoes with herb crust',
        '1 kg potatoes | 2 tbsp oil | 4 tbsp parsley',
        'Roast for an hour. Pour the fat over the roast chicken.',
      ],
    ],
  ],
  [
    'two dishes without headings',
    `Pancakes
200 g flour
3 eggs
400 ml milk
a pinch of salt
Mix everything until smooth.
Let it rest for 20 minutes.
Fry in butter.

Carbonara
200 g pasta
100 g bacon
2 eggs
parmesan
boil the pasta
fry the bacon for 5 min`,
    [
      [
        'Pancakes',
        '200 g flour | 3 eggs | 400 ml milk | a pinch of salt',
        'Mix everything until smooth. | Let it rest for 20 minutes. | Fry in butter.',
      ],
      [
        'Carbonara',
        '200 g pasta | 100 g bacon | 2 eggs | parmesan',
        'boil the pasta | fry the bacon for 5 min',
      ],
    ],
  ],
  [
    'a shopping list above a to-do list',
    '2 l milk\n6 eggs\n200 g ham\nCook dinner for Ann, who comes in 2 hours.\nCut the grass.',
    [],
  ],
  [
    'a shopping list with cups of yoghurt and cream',
    'Shopping\n- 2 cups yoghurt\n- 3 cans of tomatoes\n- 2 cups cream\n- 1 kg flour\n\nCook the soup on Friday.',
    [],
  ],
  [
    'a shopping list with spoons',
    'Shopping\n1/2 cup oats\n1 tbsp yeast\n2 tsp salt\n\nBake bread for Ann.',
    [],
  ],
  [
    'a shopping list in parts, above a recipe',
    '# Shopping\n## Shop\n- 1/2 cup oats\n- 2 tsp salt\n- 3 eggs\n\nBake a cake.\n# Fridge cake\n- 200 g biscuits\n- 100 g butter\n- 2 tbsp honey\n\nMix, and chill for 2 hours.',
    [
      [
        'Fridge cake',
        '200 g biscuits | 100 g butter | 2 tbsp honey',
        'Mix, and chill for 2 hours.',
      ],
    ],
  ],
  ['a food diary', 'What I ate\n1 cup coffee\n2 tbsp jam\n1/2 cup beans\n\nCook less salty.', []],
  [
    'no ingredient list',
    'Hamburger put-together\n\nBrown 1 lb. ground beef with an onion and half a pepper.\nAdd 1 can tomatoes and a pinch of salt.\nBring to boil and add 1 C. rice. Let sit 5 min.',
    [
      [
        'Hamburger put-together',
        '1 lb ground beef | 1 onion | 1/2 pepper | 1 can tomatoes | 1 pinch salt | 1 C rice',
        'Brown 1 lb. ground beef with an onion and half a pepper. | Add 1 can tomatoes and a pinch of salt. | Bring to boil and add 1 C. rice. Let sit 5 min.',
      ],
    ],
  ],
  [
    'tools that sound like amounts of food, and foods of the list in its steps',
    'Leek soup\n25 g butter\n2 eggs\n2 leeks\n1 pint milk\n\n1. Boil 1 egg. Fry 2 leeks whole for 5 minutes.\n2. Add 1 pint milk slowly and blend with a stick blender.\n3. Top with cheese from a box grater. Freeze in a 1 gallon zipper-lock bag.',
    [
      [
        'Leek soup',
        '25 g butter | 2 eggs | 2 leeks | 1 pint milk',
        'Boil 1 egg. Fry 2 leeks whole for 5 minutes. | Add 1 pint milk slowly and blend with a stick blender. | Top with cheese from a box grater. Freeze in a 1 gallon zipper-lock bag.',
      ],
    ],
  ],
  [
    'sentences below its headings',
    'Minestrone\n\nIngredients\nYou need 200 g beans, 2 carrots and 1 onion.\n\nSteps\nFry the onion. Add the rest and simmer for an hour.',
    [
      [
        'Minestrone',
        '200 g beans | 2 carrots | 1 onion',
        'You need 200 g beans, 2 carrots and 1 onion. | Fry the onion. Add the rest and simmer for an hour.',
      ],
    ],
  ],
  [
    'a diary that says how something was cooked',
    '4 March\nMade soup with 2 onions, 3 carrots and 1 l stock. It simmered for an hour.\nAdded 1 cup cream.',
    [],
  ],
  [
    'two foods on a line, names next to the first ingredient, and a food that only a step names',
    'Kuchen\nTeig: 250 g Mehl\n125 g Butter\nStreusel: 100 g Butter\n150 g Mehl, 2 Eier\n\nTeig kneten, 1 Prise Salz dazu\nalles 45 Min. backen',
    [
      [
        'Kuchen',
        'Teig: 250 g Mehl | Teig: 125 g Butter | Streusel: 100 g Butter | Streusel: 150 g Mehl | Streusel: 2 Eier | 1 Prise Salz',
        'Teig kneten, 1 Prise Salz dazu | alles 45 Min. backen',
      ],
    ],
  ],
  [
    'little to do, and counted foods',
    'Kartoffelpuffer\n1 kg Kartoffeln, 2 Zwiebeln\n2 Eier\n3 EL Mehl\nSalz\n\nKartoffeln reiben\nalles vermischen, in Öl ausbacken',
    [
      [
        'Kartoffelpuffer',
        '1 kg Kartoffeln | 2 Zwiebeln | 2 Eier | 3 EL Mehl | Salz',
        'Kartoffeln reiben | alles vermischen, in Öl ausbacken',
      ],
    ],
  ],
  [
    'little to do, and indented amounts with abbreviated spoons',
    'BBQ sauce\n            1/2 C. catsup\n            2 T. honey\n            1 t. mustard\nMix and heat slowly.',
    [['BBQ sauce', '1/2 C. catsup | 2 T. honey | 1 t. mustard', 'Mix and heat slowly.']],
  ],
  [
    'instructions between the foods',
    'Raspberry sauce\n2 cups raspberries\n1/4 cup sugar\nHeat to boiling.\n1 tbsp cornstarch\n1 tbsp water\nMix, stir in and cook until thick.',
    [
      [
        'Raspberry sauce',
        '2 cups raspberries | 1/4 cup sugar | 1 tbsp cornstarch | 1 tbsp water',
        'Heat to boiling. | Mix, stir in and cook until thick.',
      ],
    ],
  ],
  [
    'a step and a label between the foods, and another dish right below the steps',
    'Quiche\n1 crust\n2 cups broccoli\nMix together above\nAdd:\n2 eggs\n1 cup cream\nBake 40 min\nPeach cobbler\n3 lb peaches\n2 cups sugar\nBake it well.',
    [
      [
        'Quiche',
        '1 crust | 2 cups broccoli | 2 eggs | 1 cup cream',
        'Mix together above | Add: 2 eggs, 1 cup cream | Bake 40 min',
      ],
      ['Peach cobbler', '3 lb peaches | 2 cups sugar', 'Bake it well.'],
    ],
  ],
  [
    'names of parts between the foods, and a last one above a food without an amount',
    'Danish\n\n2 cups flour\n1 cup sugar\nSalt\n2 tbsp milk\n1 egg\nPeppermint layer\n1 cup sugar\n2 tbsp butter\nTopping\nChopped nuts\n\nMix the dough and chill it for an hour.\nBake for 20 minutes.',
    [
      [
        'Danish',
        '2 cups flour | 1 cup sugar | Salt | 2 tbsp milk | 1 egg | Peppermint layer: 1 cup sugar | Peppermint layer: 2 tbsp butter | Topping: Chopped nuts',
        'Mix the dough and chill it for an hour. | Bake for 20 minutes.',
      ],
    ],
  ],
  [
    'instructions above their foods, and a line about the cook',
    'Chippers\n\nFrom Pearl Salter\n\nCream together:\n\n½ cup butter\n1 cup sugar\n\nIn a bowl, stir to a soft dough:\n\n2 cups flour\n\nBake for 12 minutes.',
    [
      [
        'Chippers',
        '½ cup butter | 1 cup sugar | 2 cups flour',
        'Cream together: ½ cup butter, 1 cup sugar | In a bowl, stir to a soft dough: 2 cups flour | Bake for 12 minutes.',
      ],
    ],
  ],
  [
    'instructions without a colon that the foods below them complete',
    'Chana dal\n\nFry together\n3 tbsp oil\n1 tsp cumin\n\nThen add\n1 chopped onion\n2 tomatoes\n\nSimmer for 10 minutes.',
    [
      [
        'Chana dal',
        '3 tbsp oil | 1 tsp cumin | 1 chopped onion | 2 tomatoes',
        'Fry together 3 tbsp oil, 1 tsp cumin | Then add 1 chopped onion, 2 tomatoes | Simmer for 10 minutes.',
      ],
    ],
  ],
  [
    'dishes below the heading of a collection',
    '# My recipes\n\n## Pancakes\n2 eggs\n1 cup flour\nWhisk and fry for 3 minutes.\n\n## Porridge\n1 cup oats\n2 cups milk\nSimmer for 10 minutes.',
    [
      ['My recipes', 'Pancakes: 2 eggs | Pancakes: 1 cup flour', 'Whisk and fry for 3 minutes.'],
      ['Porridge', '1 cup oats | 2 cups milk', 'Simmer for 10 minutes.'],
    ],
  ],
  [
    'an instruction between the foods that ends with a colon',
    'Lemon cream\n500 ml milk\n200 g sugar\nHeat the milk and the sugar slowly. Then beat in:\n2 eggs\n50 g butter\n\nChill for 2 hours.',
    [
      [
        'Lemon cream',
        '500 ml milk | 200 g sugar | 2 eggs | 50 g butter',
        'Heat the milk and the sugar slowly. Then beat in: 2 eggs, 50 g butter | Chill for 2 hours.',
      ],
    ],
  ],
  [
    'neither a time nor a word that is only used for cooking',
    'Trifle\n\n1 packet sponges\n1 tin fruit\n1 jelly\n1 pint custard\n\nPut the sponges in a bowl and tip the fruit over. Make the jelly and pour it on. When set, spread the custard.',
    [
      [
        'Trifle',
        '1 packet sponges | 1 tin fruit | 1 jelly | 1 pint custard',
        'Put the sponges in a bowl and tip the fruit over. Make the jelly and pour it on. When set, spread the custard.',
      ],
    ],
  ],
  [
    'oil in several steps, but not in the list',
    'Potatoes\n\n1 kg potatoes\n2 onions\n\nToss the potatoes in a drizzle of oil and roast for 40 minutes.\nFry the onions in a drizzle of oil.',
    [
      [
        'Potatoes',
        '1 kg potatoes | 2 onions | 1 drizzle oil',
        'Toss the potatoes in a drizzle of oil and roast for 40 minutes. | Fry the onions in a drizzle of oil.',
      ],
    ],
  ],
  [
    'foods that end with the same word, in the steps but not in the list',
    'Pasta bake\n\n500 g pasta\n2 onions\n\nBoil the pasta and stir in 100 g cream cheese. Sprinkle 50 g cheddar cheese over the onions and bake for 20 minutes.',
    [
      [
        'Pasta bake',
        '500 g pasta | 2 onions | 100 g cream cheese | 50 g cheddar cheese',
        'Boil the pasta and stir in 100 g cream cheese. Sprinkle 50 g cheddar cheese over the onions and bake for 20 minutes.',
      ],
    ],
  ],
  [
    'the name of the first part apart from its foods',
    'Jam bars\n\nBase:\n\n1 cup flour\n1 egg\n\nFilling:\n\n1 cup jam\n\nPress the base into a pan, spread the jam on it and bake for 30 minutes.',
    [
      [
        'Jam bars',
        'Base: 1 cup flour | Base: 1 egg | Filling: 1 cup jam',
        'Press the base into a pan, spread the jam on it and bake for 30 minutes.',
      ],
    ],
  ],
  [
    'a part below the only instruction',
    'Carrot cake\n\nMix together in a bowl:\n2 cups flour\nSalt\n2 carrots\n\nMake a well and add:\n1 tsp vanilla\n1 can pineapple',
    [
      [
        'Carrot cake',
        '2 cups flour | Salt | 2 carrots | Make a well and add: 1 tsp vanilla | Make a well and add: 1 can pineapple',
        'Mix together in a bowl: 2 cups flour, Salt, 2 carrots',
      ],
    ],
  ],
  [
    'two dishes, of which the second begins with an instruction',
    'Casserole\n\n1 lb noodles\n1 lb hamburger\n1 can tomato soup\n\nBoil the noodles, fry the hamburger and stir in the soup. Bake for 30 minutes.\n\nSugar cookies\n\nCream together:\n1 cup butter\n1 cup sugar\n\nAdd 2 cups flour. Bake for 10 minutes.',
    [
      [
        'Casserole',
        '1 lb noodles | 1 lb hamburger | 1 can tomato soup',
        'Boil the noodles, fry the hamburger and stir in the soup. Bake for 30 minutes.',
      ],
      [
        'Sugar cookies',
        '1 cup butter | 1 cup sugar | 2 cups flour',
        'Cream together: 1 cup butter, 1 cup sugar | Add 2 cups flour. Bake for 10 minutes.',
      ],
    ],
  ],
  [
    'steps that come again and again',
    'Bread\nIngredients\n500 g flour\n350 g water\nMethod\nMix the dough.\nStretch and fold\nWait half an hour\nStretch and fold\nWait half an hour\nStretch and fold\nWait half an hour\nBake it.',
    [
      [
        'Bread',
        '500 g flour | 350 g water',
        'Mix the dough. | Stretch and fold | Wait half an hour | Stretch and fold | Wait half an hour | Stretch and fold | Wait half an hour | Bake it.',
      ],
    ],
  ],
  [
    'dishes for a party',
    'Thanksgiving\n\nTurkey\nMashed potatoes\nGravy\nCranberry sauce\nMix salad\nPumpkin pie\n\nAda brings the rolls. Stir the punch before they arrive.',
    [],
  ],
  [
    'the names of many recipes',
    'Recipes\n\nBeef\n\n- Meatloaf\n- Roast beef\n\nPoultry\n\n- Fried chicken\n- Greek chicken salad\n- Roast chicken\n\nSauces\n\n- Tahini sauce\n- Stir fry brown sauce',
    [],
  ],
  [
    'a diary whose days repeat their words',
    'March\n\n1 W Reading at home all day, then writing\n2 T Writing with Ada / gym / made ribs for dinner\n3 F Gym / reading / long walk with the dog in the rain\n4 S Reading / writing / gym / dinner at home\n\nGym, reading, writing, dinner and a walk with the dog. Cook more ribs in the oven for 2 hours.',
    [],
  ],
  [
    'foods without amounts',
    'Garlic toast\nSliced bread\nButter\nGarlic\n\nToast the bread, rub it with garlic and spread the butter on it.',
    [
      [
        'Garlic toast',
        'Sliced bread | Butter | Garlic',
        'Toast the bread, rub it with garlic and spread the butter on it.',
      ],
    ],
  ],
  [
    'a packing list above instructions',
    'Ada’s trip\nPassport\nTent\nSleeping bag\nWarm jacket\n\nIt freezes at night, and by day it’s up to 35°C. Put the tent on top, roll up the sleeping bag and cover it.',
    [],
  ],
  [
    'plans for a web page',
    'Web shop\nServers in Oslo\nLogin page\nPhotos of the team\n\nCombine both servers in May. Cover the login page with tests, then remove the old one and serve photos from there.',
    [],
  ],
  [
    'plans for a band',
    'Band practice\nNew songs\nDrums\nSecond guitar\n\nMix the new songs on the laptop. Put everything together and cut the ending. Toss the old drums.',
    [],
  ],
  [
    'a German list of things to pack, wash and label',
    'Umzug\nKartons\nLampen\nVorhänge\n\nAlles beschriften, Adresse schreiben. Vorhänge einweichen, 30 min. Klebeband schneiden.',
    [],
  ],
  [
    'a packing list above a remark about the weather',
    '2 tents\n2 l water\n1 kg pasta\n2 cans tomatoes\n\nCook pasta on Friday. It gets down to 8° at night.',
    [],
  ],
  [
    'other text below the ingredients and below the steps',
    'Ingredients\n- 2 eggs\n\nFrom Ada’s hens.\n\nSteps\n1. Boil them.\n\n  Not too long.\n\n2. Peel them.\n\nAda is well.',
    [['', '2 eggs', 'Boil them. Not too long. | Peel them.']],
  ],
  [
    'amounts on lines of their own, and servings among the ingredients',
    'Ingredients\nServes 2\nRice\n200 g\nCream\n1 cup\nMethod\nBoil the rice.\nMix it all.',
    [['Serves 2', '200 g Rice | 1 cup Cream', 'Boil the rice. | Mix it all.']],
  ],
  [
    'amounts on lines of their own, and none for the last food',
    'Ingredients\nRice\n200 g\nMilk\n1 l\nSalt\nto taste\nMethod\nBoil it all.',
    [['', '200 g Rice | 1 l Milk | Salt, to taste', 'Boil it all.']],
  ],
  [
    'amounts above their foods, and a food without an amount',
    'Ingredients\nSalt\n200 g\nRice\n1 l\nMilk\nMethod\nBoil it all.',
    [['', 'Salt | 200 g Rice | 1 l Milk', 'Boil it all.']],
  ],
  [
    'everything in two lines',
    'Ingredients: flour, milk, 2 eggs\nDirections: Mix and fry.',
    [['', 'flour | milk | 2 eggs', 'Mix and fry.']],
  ],
  [
    'several recipes, and lines broken by the width of the paper',
    `Three soups for cold days
Lentil soup
Serves 4
INGREDIENTS
300 g red lentils
2 onions, finely chopped, plus
a little more to serve
METHOD
1. Soften the onions in oil for
8 minutes.
2. Add the lentils.
Pea soup
Serves 6. Takes 2 hours.
INGREDIENTS
500 g dried peas
METHOD
Soak the peas overnight and
boil them.
NOTES
Better on the second day.`,
    [
      [
        'Lentil soup, Serves 4',
        '300 g red lentils | 2 onions, finely chopped, plus a little more to serve',
        'Soften the onions in oil for 8 minutes. | Add the lentils.',
      ],
      ['Pea soup, Serves 6, 120', '500 g dried peas', 'Soak the peas overnight and boil them.'],
    ],
  ],
  [
    'a part without amounts, and a tip between the steps',
    'Pie\nIngredients\n- flour\nIngredients for the filling\n- 200 g cheese\nMethod\n1. Mix\nTip: not for long\n2. Bake',
    [['Pie', 'flour | filling: 200 g cheese', 'Mix | Bake']],
  ],
  [
    'an unrelated section below the recipe',
    '# Tea\nIngredients\n- 1 lemon\nMethod\n- Slice it.\n## Later\n- Add hot water.\n# Plumber\n- Tuesday 9:00',
    [['Tea', '1 lemon', 'Slice it. | Add hot water.']],
  ],
  [
    'parts with their own ingredients and steps, and a separate dish',
    `# Carrot cake\n## For the cake\nIngredients\n- 2 carrots\nMethod\n- Bake it.\n## For the icing\nIngredients\n- 50 g sugar
Method\n- Pour it over.\n## Tomato sauce\nIngredients\n- 1 tomato\nMethod\n- Boil it.`,
    [
      ['Carrot cake', 'cake: 2 carrots | icing: 50 g sugar', 'Bake it. | Pour it over.'],
      ['Tomato sauce', '1 tomato', 'Boil it.'],
    ],
  ],
  [
    'steps with several paragraphs',
    'Soup\nIngredients\n- 2 leeks\n\nMethod\n\n1. Do some prep:\n\nChop the leeks.\n\nWash them.\n\n2. Cook!\n\nBoil them.',
    [['Soup', '2 leeks', 'Do some prep: Chop the leeks. | Wash them. | Cook! | Boil them.']],
  ],
  [
    'emoji, as in the description of a video',
    '🛒 Ingredients\n▪️1 banana\n✅ 2 eggs\n👩‍🍳 Method\n1️⃣ Blend\n2️⃣ Fry\nFollow @ann\n#protein #pancakes',
    [['', '1 banana | 2 eggs', 'Blend | Fry']],
  ],
  [
    'a step that begins like the name of a part',
    'Ingredients\n2 eggs\nMethod\nBoil them.\nFor the sauce, whisk it all.',
    [['', '2 eggs', 'Boil them. | For the sauce, whisk it all.']],
  ],
  [
    'two steps in a row that end with a colon',
    'Ingredients\n- 2 eggs\nMethod\n1. Preheat the oven to 180 °C:\n2. Mix in this order:\n3. Flour and eggs.',
    [['', '2 eggs', 'Preheat the oven to 180 °C: | Mix in this order: Flour and eggs.']],
  ],
  [
    'the servings in a step',
    'Ingredients\n2 eggs\nMethod\nDivide into 4 portions. Makes 6 with bread.',
    [['Makes 6 with', '2 eggs', 'Divide into 4 portions. Makes 6 with bread.']],
  ],
  [
    'a baking time next to “Directions”, and the servings in a note',
    'Ingredients\n2 eggs\nDirections: Bake at 350 degrees for 45 to 55 minutes.\nNotes\nMakes 8 servings. Freezes well.',
    [['Makes 8 servings', '2 eggs', 'Bake at 350 degrees for 45 to 55 minutes.']],
  ],
  [
    'a sentence about the dish, its price, links to other dishes and a credit below each photo',
    `Stoofvlees
$1.32 serving

A Belgian stew with beef and beer.

Ingredients

Original recipe (1x) yields 6 servings

500 g beef
1 beer

You'll also love:

Beer bread

Method

Brown the beef.

Beef in a pan.
Photos by Ann Lee
Pour in the beer.

Beer above the beef.
Photos by Ann Lee
Simmer for 2 hours.

The stew on a plate.
Photos by Ann Lee`,
    [
      [
        'Stoofvlees, yields 6 servings',
        '500 g beef | 1 beer',
        'Brown the beef. | Pour in the beer. | Simmer for 2 hours.',
      ],
    ],
  ],
  [
    'bullets without text, and indented ones as notes store them',
    'Ingredients\n2 eggs\nMethod\n-\nBeat the eggs.\n&#32;  • Fry them.',
    [['', '2 eggs', 'Beat the eggs. | Fry them.']],
  ],
  [
    'several dishes, of which only the last has a heading above its steps',
    `# Cabbage rolls

1 cabbage
500 g mince
1 cup rice

Roll the mince in the leaves and cook for an hour.

# Chutney

From the other grandmother.

1 kg carrots
2 oranges
4 cups sugar

## Method

Boil the carrots with the sugar for 30 minutes.`,
    [
      [
        'Cabbage rolls',
        '1 cabbage | 500 g mince | 1 cup rice',
        'Roll the mince in the leaves and cook for an hour.',
      ],
      [
        'Chutney',
        '1 kg carrots | 2 oranges | 4 cups sugar',
        'Boil the carrots with the sugar for 30 minutes.',
      ],
    ],
  ],
  [
    'a cookbook’s page number below the last step',
    'Ingredients\n2 eggs\nMethod\nBeat the eggs.\n112',
    [['', '2 eggs', 'Beat the eggs.']],
  ],
  ['a list that isn’t a recipe', 'Ingredients for the party\n- balloons\n- cake', []],
  ['instructions for a repair', 'What you need\n- 1 chain\nSteps\nRemove the old one.', []],
  ['headings without anything below them', 'Ingredients\nMethod', []],
])('finds the recipes, if there are any, in a text with %s', (_what, text, recipes) => {
  const found = recipesInText({ text, isMarkdown: true })
  expect(found.map(({ recipe }) => inShort(recipe))).toEqual(recipes)
})

const page = (data: unknown, body = '<p>Hello</p>') =>
  `<html><head><title>The page</title><script type="application/ld+json">${JSON.stringify(data).replaceAll('</', '<\\/')}</script></head><body>${body}</body></html>`
const soup = { '@type': 'Recipe', name: 'Soup', recipeIngredient: ['1 leek'] }
const MUFFIN_FOODS = 'flour oats sugar salt soda eggs milk butter honey vanilla lemon'.split(' ')

const EMMERS = ['blauw', 'rood', 'groen', 'geel', 'wit', 'zwart', 'roze', 'grijs', 'bruin', 'paars']

test.each<[string, string, string[][]]>([
  [
    'steps in sections, and ISO durations',
    page({
      '@graph': [
        {
          ...soup,
          recipeYield: ['4', '4 servings'],
          totalTime: 'PT1H15M',
          recipeInstructions: [
            {
              '@type': 'HowToSection',
              name: 'Base',
              itemListElement: [{ text: 'Chop &amp; fry.' }],
            },
            { '@type': 'HowToStep', text: 'Boil.' },
          ],
        },
      ],
    }),
    [['Soup, 4 servings, 75', '1 leek', 'Chop & fry. | Boil.']],
  ],
  [
    'directions within the steps of a section',
    page({
      ...soup,
      recipeInstructions: [{ itemListElement: [{ itemListElement: [{ text: 'Boil.' }] }] }],
    }),
    [['Soup', '1 leek', 'Boil.']],
  ],
  [
    'steps as HTML in the data',
    page({
      ...soup,
      recipeInstructions: '<ol><li>Chop.</li><li>Boil the cr&egrave;me at 90&deg;.</li></ol>',
    }),
    [['Soup', '1 leek', 'Chop. | Boil the crème at 90°.']],
  ],
  [
    'line breaks within the sentences of a step',
    page({
      ...soup,
      recipeInstructions: [
        { '@type': 'HowToStep', text: 'Chop the leek\r\nand fry it.' },
        { '@type': 'HowToStep', text: 'Boil it.\nSeason it.' },
      ],
    }),
    [['Soup', '1 leek', 'Chop the leek and fry it. | Boil it. | Season it.']],
  ],
  ['no steps', page(soup), [['Soup', '1 leek', '']]],
  [
    'a recipe in microdata',
    `<div itemscope itemtype="http://schema.org/Recipe"><h1 itemprop="name">Soup</h1>
      <time itemprop="cookTime" datetime="PT20M">20 min</time>
      <span itemprop="ingredients">1 leek</span><span itemprop="ingredients">2 onions</span>
      <ol itemprop="recipeInstructions"><li>Make the base:</li><li>Chop.</li><li>Boil.</li></ol></div>`,
    [['Soup, 20', '1 leek | 2 onions', 'Make the base: Chop. | Boil.']],
  ],
  [
    'headings, but no recipe data',
    `<article><h1>Soup</h1><p>${'A long story about the soup of my youth. '.repeat(20)}</p>
      <h2>Ingredients</h2><ul><li>1 leek</li></ul><h2>Method</h2><ol><li>Boil it.</li></ol></article>`,
    [['Soup', '1 leek', 'Boil it.']],
  ],
  [
    'fractions in superscript',
    `<h1>Soup</h1><h2>Ingredients</h2><ul><li>1<sup>1</sup>⁄<sub>2</sub> leeks</li>
      <li><sup>3</sup>/<sub>4</sub> l stock</li></ul><h2>Method</h2><ol><li>Boil at 90<sup>0</sup>.</li></ol>`,
    [['Soup', '1 1⁄2 leeks | 3/4 l stock', 'Boil at 90⁰.']],
  ],
  [
    'data with broken lines, parts of the dish and all steps in one text',
    page('DATA')
      .replace('ld+json', 'ld+json; charset=utf-8')
      .replace(
        '"DATA"',
        `//<![CDATA[
      {"@type":"Recipe","name":"Soup\n with leek","recipeIngredient":[],"ingredients":["1 leek","For the oil:","2 tbsp oil",],
       "prepTime":"10 to 15 minutes","cookTime":"P0Y0M0DT0H35M0.000S",
       "recipeInstructions":"1. Chop the leek. 2. Boil it for 2.5 hours. 3. Don\\'t stir."}
      //]]>`,
      ),
    [
      [
        'Soup with leek, 50',
        '1 leek | oil: 2 tbsp oil',
        "Chop the leek. | Boil it for 2.5 hours. | Don't stir.",
      ],
    ],
  ],
  [
    'the same recipe in JSON-LD and in microdata',
    page(
      soup,
      `<div itemscope itemtype="http://schema.org/Recipe"><h1 itemprop="name">Soup</h1>
      <p itemprop="author" itemscope><b itemprop="name">Ann Cook</b></p>
      <ul><li itemprop="recipeIngredient"><p>1</p><p>leek</p></li><li itemprop="recipeIngredient">salt</li></ul>
      <ol itemprop="recipeInstructions"><li>Boil.</li></ol></div>`,
    ),
    [['Soup', '1 leek | salt', 'Boil.']],
  ],
  [
    'data that is less complete than the visible text',
    page(
      { ...soup, recipeIngredient: ['5 tsp salt', '2 leeks'] },
      `<h2>Ingredients</h2>
      <ul><li>1.5 tsp salt</li><li>2 leeks from the garden</li></ul>
      <h2>How to make soup</h2><p>Step 1</p><p>Chop the leeks.</p><p>Boil them.</p>`,
    ),
    [['Soup', '1.5 tsp salt | 2 leeks from the garden', 'Chop the leeks. | Boil them.']],
  ],
  [
    'data that lacks an ingredient and runs all steps together',
    page(
      { ...soup, recipeIngredient: ['2 leeks'], recipeInstructions: 'Chop. Boil it all.' },
      `<h2>Ingredients</h2><ul><li>2 leeks</li><li>1 l stock</li><li>salt</li></ul>
      <h2>Method</h2><ol><li>Chop.</li><li>Boil it all.</li></ol>`,
    ),
    [['Soup', '2 leeks | 1 l stock | salt', 'Chop. | Boil it all.']],
  ],
  [
    'data without units, and times right after their labels',
    page(
      { ...soup, recipeIngredient: ['600 leeks', '2 oil', '3 eggs'], recipeInstructions: 'Boil.' },
      `<h1>Soup</h1><p>Prep15m</p><p>Cooking time: 1 hour hr 10 minutes mins</p>
      <h3>For 4 people</h3><p>600 g leeks</p><p>2 tbsp oil</p><p>3 eggs</p>`,
    ),
    [['Soup, For 4 people, 85', '600 g leeks | 2 tbsp oil | 3 eggs', 'Boil.']],
  ],
  [
    'hours in the data instead of minutes',
    page(
      { ...soup, prepTime: 'PT10H', cookTime: 'PT30H', recipeInstructions: 'Boil it.' },
      '<h1>Soup</h1><p>PREP IN 10 MIN</p><p>COOKS IN 30 MIN</p><h2>Method</h2><p>Boil it.</p>',
    ),
    [['Soup, 40', '1 leek', 'Boil it.']],
  ],
  [
    'a Dutch heading above the steps, below the author’s story',
    `<h1>Soep</h1><h2>Ingrediënten</h2><ul><li>2 preien</li><li>1 l bouillon</li><li>50 g boter</li></ul>
      <p>Met prei uit de tuin is soep het lekkerst.</p>
      <h2>Recept: zelf soep maken</h2><p>Kook de preien in de bouillon.</p><p>Roer de boter erdoor.</p>`,
    [
      [
        'Soep',
        '2 preien | 1 l bouillon | 50 g boter',
        'Kook de preien in de bouillon. | Roer de boter erdoor.',
      ],
    ],
  ],
  [
    'a baker’s table, and remarks in smaller letters',
    `<h1>Buns</h1><h2>Ingredients</h2><table><tr><td><p>KG</p></td><td><p>%</p></td></tr>
      <tr><td><p>Flour</p></td><td><p>5.000</p></td><td><p>100</p></td></tr>
      <tr><td><p>Milk</p></td><td><p>3.000</p></td><td><p>60</p></td></tr></table>
      <h2>Ingredients for the filling</h2><ul><li>2 eggs<br><small>boiled</small></li></ul>
      <h2>Method</h2><ol><li>Mix the dough:</li><li>Knead it for long.</li></ol>`,
    [
      [
        'Buns',
        '5.000 KG Flour | 3.000 KG Milk | 2 eggs, boiled',
        'Mix the dough: Knead it for long.',
      ],
    ],
  ],
  [
    'another dish below',
    page(
      { ...soup, recipeInstructions: 'Boil it.' },
      `<h2>Bread to go with it</h2><h3>Ingredients</h3><ul><li>500 g flour</li><li>300 ml water</li><li>7 g yeast</li></ul>
      <h3>Method</h3><ol><li>Mix it all.</li><li>Bake it.</li></ol><p>Related recipes</p><p>Cook time: 3 hours</p>`,
    ),
    [['Soup', '1 leek', 'Boil it.']],
  ],
  [
    'two recipes whose amounts are only in the visible text',
    page(
      [
        { ...soup, recipeIngredient: ['leeks', 'salt'] },
        { ...soup, name: 'Sauce', recipeIngredient: ['apples', 'water'] },
      ],
      `<h2>Soup</h2><h3>Ingredients</h3><p>2 leeks<br>salt</p><h3>Method</h3><p>Boil.</p>
      <h2>Sauce</h2><h3>Ingredients</h3><p>4 apples<br>100 ml water</p><h3>Method</h3><p>Boil.</p>`,
    ),
    [
      ['Soup', '2 leeks | salt', ''],
      ['Sauce', '4 apples | 100 ml water', ''],
    ],
  ],
  [
    'data that refers to the visible text for the steps, and escapes HTML tags',
    page(
      {
        '@type': 'http://schema.org/Recipe',
        name: 'Soup',
        recipeIngredient: '&lt;p&gt;&amp;frac12; leek&lt;/p&gt;&lt;p&gt;salt&lt;/p&gt;',
        recipeInstructions: 'See the full recipe.',
      },
      `<h2>Ingredients</h2><p><select><option>1</option><option selected>2</option></select> servings</p>
      <p>½ leek</p><h2>Method</h2><p>Chop the leek.</p><p>Boil it.</p>`,
    ),
    [['Soup, 2 servings', '1/2 leek | salt', 'Chop the leek. | Boil it.']],
  ],
  [
    'no headings, but amounts and instructions',
    `<title>Leek soup | Ann’s kitchen</title><h1>Leek soup</h1><p>Serves 4</p>
      <ul><li>Salt</li><li>2 leeks</li><li>1 tbsp oil</li><li>500 ml stock</li></ul>
      <p>Print</p><p>Chop the leeks and fry them in the oil.</p><p>Add the stock and boil it all.</p>
      <h3>More soups</h3><ul><li>Pea soup</li></ul>`,
    [
      [
        'Leek soup, Serves 4',
        'Salt | 2 leeks | 1 tbsp oil | 500 ml stock',
        'Chop the leeks and fry them in the oil. | Add the stock and boil it all.',
      ],
    ],
  ],
  [
    'amounts, parts and tools that are only in the visible text',
    page(
      {
        ...soup,
        recipeIngredient: ['1 leek', '18.2 gm oil', 'cream', '⅛ tsp salt', '1 tsp salt', 'A sieve'],
        recipeInstructions: 'Boil.',
      },
      `<p><b>Ingredients</b></p><p>US customary</p><ul><li>1 leek</li><li>1 tbsp oil</li><li>½ cup</li><li>cream</li>
      <li>1 tsp salt</li></ul><p><b>For the croutons</b></p><ul><li>½ tsp salt</li></ul>
      <h3>You’ll also need</h3><ul><li>A sieve</li></ul>`,
    ),
    [['Soup', '1 leek | 1 tbsp oil | ½ cup cream | croutons: ½ tsp salt | 1 tsp salt', 'Boil.']],
  ],
  [
    'data without ingredients and steps',
    page(
      { '@type': 'Recipe', name: 'Leek soup', prepTime: 'PT30S', recipeIngredient: [] },
      `<ul><li>Ingredients</li><li>Method</li></ul><h1>Leek soup</h1><p>Prep time</p><p>10</p><p>minutes</p>
      <p>Cook time</p><p>1 hour</p><p>Calories per serving</p><p>240</p><p>Ingredients</p><p>Metric</p><ul><li>50 g butter</li><li>2 leeks</li><li>salt</li></ul>
      <p>Imperial</p><ul><li>2 oz butter</li><li>2 leeks</li><li>salt</li></ul>
      <h2>Method</h2><h3>Preheat the oven to 180 °C</h3><p>Your phone has no cooking mode.</p><p>1</p><p>Chop the leeks and fry them.</p>
      <h3>For the end</h3><p>2</p><p>Add water and boil it all. Serves 4.</p><p>Go to top</p>
      <h3>Ann’s best tips</h3><ul><li>Use the rest to make stock.</li></ul>
      <h3>You may also like</h3><ul><li>Boil an egg with Ann</li></ul>`,
    ),
    [
      [
        'Leek soup, Serves 4, 70',
        '50 g butter | 2 leeks | salt',
        'Preheat the oven to 180 °C | Chop the leeks and fry them. | Add water and boil it all.',
      ],
    ],
  ],
  [
    'steps as separate objects in microdata',
    `<div itemscope itemtype="http://schema.org/Recipe"><h1 itemprop="name">Soup</h1>
      <p itemprop="ingredients">THE SOUP</p><p itemprop="ingredients">1 leek</p>
      <div itemprop="recipeInstructions" itemscope><ul><li>Chicken is done at 75 °C</li></ul>
      <div itemprop="itemListElement" itemscope><b itemprop="name">Boil</b><p itemprop="description">Boil the leek.</p></div></div></div>`,
    [['Soup', 'THE SOUP: 1 leek', 'Boil the leek.']],
  ],
  [
    'a button after each ingredient, and ingredients between the steps',
    `<h2>Ingredients</h2><ul>${['2 leeks', '50 g butter', '1 l stock', 'salt'].map((food) => `<li>${food} <a>Add to list</a></li>`).join('')}</ul>
      <h2>Method</h2><p>Chop the leeks.</p><ul><li>2 leeks</li></ul><p>Fry them.</p>`,
    [['', '2 leeks | 50 g butter | 1 l stock | salt', 'Chop the leeks. | Fry them.']],
  ],
  [
    'amounts after the ingredients',
    `<h2>Ingredients</h2><div>Butter</div><div>50 g</div><div>Leeks</div><div>2</div>
      <h2>Method</h2><p><b>1</b>Chop the leeks.</p><p>Fry them.</p>`,
    [['', '50 g Butter | 2 Leeks', 'Chop the leeks. | Fry them.']],
  ],
  [
    'two short recipes, one of them with steps after the cooking',
    `<title>Two soups</title><h1>Two soups</h1><h2>Leek soup</h2><h3>Ingredients</h3><ul><li>1 leek</li></ul>
      <h3>Method</h3><ol><li>Boil it.</li><li>Wait.</li><li>Put it away.</li><li>Keep it for a day.</li><li>Eat it all.</li></ol>
      <h2>Pea soup</h2><h3>Ingredients</h3><ul><li>500 g peas</li></ul><h3>Method</h3><ol><li>Soak and boil them.</li></ol>`,
    [
      ['Leek soup', '1 leek', 'Boil it. | Wait. | Put it away. | Keep it for a day. | Eat it all.'],
      ['Pea soup', '500 g peas', 'Soak and boil them.'],
    ],
  ],
  [
    'ingredients without bullets, and a reader’s comment',
    `<title>Soup</title><h1>Soup</h1><p>For the soup<br>2 leeks<br>1 tbsp oil<br>500 ml stock<br>salt and pepper<br>juice of 1 lemon</p>
      <p>Chop the leeks, fry them and boil it all.</p><p>Posted in: Soups | 1 Comment</p><p>Ann says: I bake mine for an hour.</p>`,
    [
      [
        'Soup',
        [
          'soup: 2 leeks | soup: 1 tbsp oil | soup: 500 ml stock',
          'soup: salt and pepper | soup: juice of 1 lemon',
        ].join(' | '),
        'Chop the leeks, fry them and boil it all.',
      ],
    ],
  ],
  [
    'a story about the ingredients, a tip between the steps and a recipe in a comment',
    `<title>Soup</title><h1>Soup</h1><h2>Ingredients</h2><ul><li>Leeks – from your garden, say</li></ul>
      <h2>Ingredients</h2><p><span>Serves</span><span>2</span></p><table><tr><th>Amount</th><th>Item</th></tr>
      <tr><td>2</td><td>leeks</td></tr><tr><td>1 l</td><td>stock</td></tr></table>
      <h2>Method</h2><p>Chop the leeks.</p><p>Tip: wash them before.</p><p>Boil them in the stock.</p>
      <h3>Serve</h3><p>Eat it while it is hot.</p>
      <h2>1 comment</h2><p>Ingredients:</p><p>3 onions<br>1 l milk</p><p>Method:</p><p>Boil it.</p>`,
    [
      [
        'Soup, Serves 2',
        '2 leeks | 1 l stock',
        'Chop the leeks. | Boil them in the stock. | Eat it while it is hot.',
      ],
    ],
  ],
  [
    'no formatting at all, and other dishes below',
    `<title>Soup</title><div>Ingredients</div><div>Metric</div><div>Imperial</div><div><b>2</b></div><div>leeks</div>
      <div><b>1 l</b></div><div>stock</div><div>Related recipes</div><div>Pea soup</div>
      <div>How to make leek soup</div><div>Chop the leeks.</div><div>1 l stock</div><div>Boil them in it.</div>
      ${['Sign up!', 'Bake a cake', 'Baked apples', 'Grilled fish', 'Fry an egg', 'Roast a chicken with us.'].map((text) => `<div>${text}</div>`).join('')}`,
    [['Soup', '2 leeks | 1 l stock', 'Chop the leeks. | Boil them in it.']],
  ],
  [
    'preformatted text with broken lines',
    `<title>Soup</title><pre>Soup\n\n  2 c  Stock\n  1 tb Oil\n  2    Leeks\n
  Chop the leeks, fry them in the oil and then add all the\n  stock. Boil it.\n  Eat it hot, or chill it.\n</pre>`,
    [
      [
        'Soup',
        '2 c Stock | 1 tb Oil | 2 Leeks',
        'Chop the leeks, fry them in the oil and then add all the stock. Boil it. | Eat it hot, or chill it.',
      ],
    ],
  ],
  [
    'all ingredients in one line, and no heading',
    '<h1>Soup</h1><p>2 leeks, 1 tbsp oil, 500 ml stock</p><p>Chop the leeks, fry them and boil it all.</p>',
    [['Soup', '2 leeks | 1 tbsp oil | 500 ml stock', 'Chop the leeks, fry them and boil it all.']],
  ],
  [
    'German headings, and other dishes below',
    `<title>Suppe</title><h1>Suppe</h1><h2>Zutaten</h2><p>für <input value="4"> Portionen</p>
      <ul><li>2 EL Öl</li><li>1 Ei</li></ul>
      <p>Für die Einlage:</p><ul><li>1 Prise Salz</li></ul>
      <h2>So geht’s</h2><p><small>Arbeitszeit ca. 15 Minuten</small><small>Kochzeit ca. 1 Std.</small></p><p>Schritt 1</p><p>Den Lauch schneiden.</p><p>Schritt 2</p><p>Alles anbraten.</p>
      <h2>Das könnte dir auch schmecken</h2><ul><li>Gulasch kochen</li></ul>`,
    [
      [
        'Suppe, für 4 Portionen, 75',
        '2 EL Öl | 1 Ei | Einlage: 1 Prise Salz',
        'Den Lauch schneiden. | Alles anbraten.',
      ],
    ],
  ],
  [
    'French lists without bullets',
    `<title>Crêpes</title><h1>Crêpes</h1><p>Préparation : 20 min</p><p>Temps de cuisson : 1 h 10</p>
      <p>Ingrédients pour 12 crêpes :</p><p>250 g de farine<br>4 œufs</p>
      <p>Préparation :</p><p>Mélangez la farine et les œufs.</p><p>Faites cuire les crêpes.</p>
      <h3>Vous aimerez aussi</h3><p>Cuire une tarte.</p>`,
    [
      [
        'Crêpes, 12 crêpes, 90',
        '250 g de farine | 4 œufs',
        'Mélangez la farine et les œufs. | Faites cuire les crêpes.',
      ],
    ],
  ],
  [
    'Spanish headings',
    `<title>Tortilla</title><h1>Tortilla</h1><p>Tiempo de preparación: 40 minutos</p><p>Raciones: 4</p>
      <h2>Ingredientes</h2><ul><li>6 huevos</li><li>1 kg de patatas</li></ul>
      <h2>Cómo hacer tortilla</h2><ol><li>Pelar las patatas.</li><li>Batir los huevos.</li></ol>
      <h2>Comentarios</h2><p>Ana: hay que añadir sal.</p>`,
    [
      [
        'Tortilla, Raciones: 4, 40',
        '6 huevos | 1 kg de patatas',
        'Pelar las patatas. | Batir los huevos.',
      ],
    ],
  ],
  [
    'Italian headings',
    `<title>Risotto</title><h1>Risotto</h1><p>Cottura: 25 minuti</p><h2>Ingredienti per 4 persone</h2>
      <ul><li>320 g di riso</li><li>sale q.b.</li></ul><h2>Procedimento</h2><p>Tostate il riso.</p><p>Cuocete per 18 minuti.</p>
      <h2>Conservazione</h2><p>Servite subito.</p>`,
    [
      [
        'Risotto, per 4 persone, 25',
        '320 g di riso | sale q.b.',
        'Tostate il riso. | Cuocete per 18 minuti.',
      ],
    ],
  ],
  [
    'more ingredients below small headings',
    `<h1>Chili</h1><h2>Ingredients</h2><ul><li>500 g beef</li></ul><h3>Other ingredients</h3><ul><li>1 onion</li></ul>
      <h3>Serve with</h3><ul><li>200 g rice</li></ul><h2>Method</h2><ol><li>Fry it all.</li></ol>`,
    [['Chili', '500 g beef | 1 onion | Serve with: 200 g rice', 'Fry it all.']],
  ],
  [
    'the last step below the list of steps, and comments',
    `<h1>Bread</h1><h2>Ingredients</h2><ul><li>500 g flour</li></ul><h2>Method</h2><ol><li>Knead it.</li></ol>
      <p>The next day, bake it for 25 minutes.</p><p>I bake it every week.</p><p>Bake it longer, says Sue.</p>`,
    [['Bread', '500 g flour', 'Knead it. | The next day, bake it for 25 minutes.']],
  ],
  [
    'unusual verbs, and a method in a comment',
    `<h1>Affogato</h1><h2>Ingredients</h2><ul><li>2 scoops ice cream</li><li>1 shot espresso</li></ul>
      <h2>What to do</h2><p>Drown the one in the other.</p><p>Eat it at once.</p>
      <h3>Reviews (2)</h3><p>Ann</p><p>Method</p><p>Bake it for 3 hours.</p><p>Serves 20</p>`,
    [
      [
        'Affogato',
        '2 scoops ice cream | 1 shot espresso',
        'Drown the one in the other. | Eat it at once.',
      ],
    ],
  ],
  [
    'short steps at the end, and times that belong to a step or another dish',
    `<h1>Oat bars</h1><h2>Ingredients</h2><ul><li>200 g oats</li><li>100 g honey</li></ul><h2>Method</h2>
      <p>Cook 15 minutes.</p><p>Press it into a tin.</p><p>Leave it overnight.</p><p>Next day, turn it out.</p>
      <p>Keep it in a tin.</p><p>Makes 12.</p><h3>Try these next</h3><h4>Beef stew</h4><p>Cook time: 3 hours</p>`,
    [
      [
        'Oat bars, Makes 12',
        '200 g oats | 100 g honey',
        'Cook 15 minutes. | Press it into a tin. | Leave it overnight. | Next day, turn it out. | Keep it in a tin.',
      ],
    ],
  ],
  [
    'no amounts, and only a number for the servings',
    `<h1>Greek salad</h1><p>Easy</p><p>6</p><h2>Ingredients</h2><ul><li>Tomatoes</li><li>Feta</li><li>Olives</li></ul>
      <h2>Method</h2><ol><li>Chop the tomatoes.</li><li>Crumble the feta on top.</li></ol>`,
    [
      [
        'Greek salad, 6',
        'Tomatoes | Feta | Olives',
        'Chop the tomatoes. | Crumble the feta on top.',
      ],
    ],
  ],
  [
    'the site’s name in front of the dish, bold foods, and a last food that isn’t bold',
    `<title>Ann’s kitchen: Noodles</title><h2>Noodles</h2><p><b>2 kg bones</b><br><b>Salt</b><br><b>200 g pasta</b><br><b>2 l water</b></p><p>Herbs</p>
      <h3>Directions</h3><p>Simmer the bones for 6 hours.</p><p>Chop the herbs.</p>`,
    [
      [
        'Noodles',
        '2 kg bones | Salt | 200 g pasta | 2 l water | Herbs',
        'Simmer the bones for 6 hours. | Chop the herbs.',
      ],
    ],
  ],
  [
    'emphasized names of parts within the list of ingredients, but also an emphasized food',
    `<h1>Jalfrezi</h1><h2>Ingredients</h2><ul><li><em>Sauce</em></li><li>½ onion</li><li>oil</li>
      <li><em>Chicken and veg</em></li><li>salt</li><li>3 chicken breasts</li></ul>
      <h2>To serve</h2><ul><li><b>Rice</b></li><li>200 g <b>yoghurt</b></li></ul>
      <h2>Method</h2><ul><li><b>Fry the onion</b></li><li>Add the chicken.</li></ul>`,
    [
      [
        'Jalfrezi',
        'Sauce: ½ onion | Sauce: oil | Chicken and veg: salt | Chicken and veg: 3 chicken breasts | To serve: Rice | To serve: 200 g yoghurt',
        'Fry the onion | Add the chicken.',
      ],
    ],
  ],
  [
    'a baker’s table with names above its columns',
    `<h1>Bread</h1><h2>Ingredients</h2><table><tr><th>Ingredient</th><th>Weight</th><th>Baker’s %</th></tr>
      <tr><td>Flour</td><td>500 g</td><td>100%</td></tr><tr><td>Water</td><td>350 g</td><td>70%</td></tr></table>
      <h2>Method</h2><p>Knead it and bake it.</p>`,
    [['Bread', 'Flour 500 g, 100% | Water 350 g, 70%', 'Knead it and bake it.']],
  ],
  [
    'no headings, and amounts after the foods',
    `<title>Moru curry</title><h3>Moru curry</h3><div>Curd - 2 cups<br>Onion - 1 small<br>Seeds - 1 pinch<br>Salt - as you like<br><br>
      Heat oil, fry the onion and add the rest.</div><div>2 comments:</div><div>Mine:</div>
      <ul><li>3 cups curd</li><li>2 tsp oil</li><li>1 onion</li><li>1 chilli</li></ul>`,
    [
      [
        'Moru curry',
        'Curd - 2 cups | Onion - 1 small | Seeds - 1 pinch | Salt - as you like',
        'Heat oil, fry the onion and add the rest.',
      ],
    ],
  ],
  [
    'all ingredients on the line of their heading, and only numbers above the steps',
    `<h1>Shortbread</h1><p>Eight servings</p><p><b>Ingredients:</b> 200 g butter, softened, 100 g sugar, salt</p>
      <h3>Step 1</h3><p>Beat it all.</p><h3>Video of the day</h3><h3>Step 2</h3><p>Bake it.</p>`,
    [
      [
        'Shortbread, Eight servings',
        '200 g butter, softened | 100 g sugar | salt',
        'Beat it all. | Bake it.',
      ],
    ],
  ],
  [
    'a story and a request for comments above the recipe, and instructions as headings',
    `<h1>Ramen</h1><h2>Ingredients</h2><ul><li>Eggs, the fresher the better</li></ul><h2>How to make ramen</h2>
      <p>Boil it all and serve it hot.</p><p>Leave a comment if you try it!</p><h2>Ramen</h2><h3>Ingredients</h3>
      <ul><li>2 eggs</li><li>200 g noodles</li></ul><h3>Method</h3><h4>Step 1: Boil the eggs</h4>
      <p>Six minutes are enough.</p><h4>Step 2: Cook the noodles</h4><p>Stir them in hot water.</p>`,
    [
      [
        'Ramen',
        '2 eggs | 200 g noodles',
        'Boil the eggs: Six minutes are enough. | Stir them in hot water.',
      ],
    ],
  ],
  [
    'an ingredient list for homes and one for schools, and the servings on two lines',
    `<h1>Muffins</h1><h3>Ingredients (homes)</h3><p>12</p><p>servings</p><ul><li>1 egg</li><li>200 g flour</li><li>100 g sugar</li><li>1 tsp soda</li><li>50 ml oil</li></ul>
      <h3>Ingredients (schools)</h3><ul><li>4 eggs</li><li>800 g flour</li><li>400 g sugar</li><li>4 tsp soda</li><li>200 ml oil</li></ul>
      <h3>Directions</h3><p>Mix it all and bake it.</p>`,
    [
      [
        'Muffins, 12 servings',
        '1 egg | 200 g flour | 100 g sugar | 1 tsp soda | 50 ml oil',
        'Mix it all and bake it.',
      ],
    ],
  ],
  [
    'a sauce with its own ingredients and steps, and another dish below, all without headings',
    `<title>Fish</title><h1>Fish</h1><p>600 g cod<br>2 tbsp flour<br>3 tbsp oil</p><p>Flour the fish and fry it in oil.</p>
      <p>For the sauce</p><p>200 ml cream<br>1 tbsp mustard</p><p>Heat the cream and stir in the mustard.</p>
      <p>Fish soup</p><p>1 l stock<br>200 g cod</p><p>Heat the stock and add the fish.</p>`,
    [
      [
        'Fish',
        '600 g cod | 2 tbsp flour | 3 tbsp oil | sauce: 200 ml cream | sauce: 1 tbsp mustard',
        'Flour the fish and fry it in oil. | Heat the cream and stir in the mustard.',
      ],
    ],
  ],
  [
    'several dishes under their names, one of them with an icing, and no other headings',
    `<title>Two ways with carrots</title><h1>Two ways with carrots</h1><h2>Carrot soup</h2>
      <p>Serves 4<br>1 kg carrots<br>1 l stock<br>50 g butter<br>Parsley, chopped</p>
      <ol><li>Fry the carrots in butter.</li><li>Boil them in the stock.</li><li>Top with parsley.</li><li>Eat it hot.</li></ol>
      <h2>Carrot cake</h2><p>Serves 8<br>200 g carrots<br>200 g flour<br>3 eggs</p><p>Mix it all and bake it for an hour.</p>
      <h3>Icing</h3><p>100 g icing sugar<br>1 tbsp lemon juice</p><p>Whisk them and pour over the cake.</p>`,
    [
      [
        'Carrot soup, Serves 4',
        '1 kg carrots | 1 l stock | 50 g butter | Parsley, chopped',
        'Fry the carrots in butter. | Boil them in the stock. | Top with parsley. | Eat it hot.',
      ],
      [
        'Carrot cake, Serves 8',
        '200 g carrots | 200 g flour | 3 eggs | Icing: 100 g icing sugar | Icing: 1 tbsp lemon juice',
        'Mix it all and bake it for an hour. | Whisk them and pour over the cake.',
      ],
    ],
  ],
  [
    'the cooking time in a list above the ingredient list',
    `<title>Flan</title><h1>Flan</h1><ul><li>Cook time: 50 min</li><li>Yield: 8 slices</li></ul>
      <ul><li>4 eggs</li><li>2 cups milk</li><li>1 cup sugar</li></ul><p>Melt the sugar.</p><p>Whisk and bake it all.</p>`,
    [
      [
        'Flan, Yield: 8 slices, 50',
        '4 eggs | 2 cups milk | 1 cup sugar',
        'Melt the sugar. | Whisk and bake it all.',
      ],
    ],
  ],
  [
    'numbered steps run together in the data',
    page({ ...soup, recipeInstructions: 'Step 1 Chop the leek. Step 2: Boil it.' }),
    [['Soup', '1 leek', 'Chop the leek. | Boil it.']],
  ],
  [
    'steps numbered without a dot, and no heading above them',
    `<title>Tart</title><h1>Tart</h1><h3>FOR THE PASTRY</h3><p>150 g flour</p><p>100 g butter</p><h3>FOR THE FILLING</h3><p>2 eggs</p>
      <p>1 Knead the flour and the butter.</p><p>2 Whisk the eggs and bake it all.</p>`,
    [
      [
        'Tart',
        'PASTRY: 150 g flour | PASTRY: 100 g butter | FILLING: 2 eggs',
        'Knead the flour and the butter. | Whisk the eggs and bake it all.',
      ],
    ],
  ],
  [
    'reviews between the introduction and the recipe, and site navigation below',
    `<title>Tart</title><h1>Tart</h1><h2>Ingredients</h2><ul><li>Pastry – any brand.</li><li>3 leeks – young ones.</li><li>Cream.</li></ul>
      <h2>How to make it</h2><p>Roll out the pastry and bake it with the leeks.</p><h2>Tart</h2><a>12 Reviews</a>
      <h3>Ingredients</h3><ul><li>1 sheet pastry</li><li>3 large leeks</li><li>1 egg</li><li>Cream, for serving</li></ul>
      <h3>Method</h3><ol><li>Roll out the pastry.</li><li>Bake it with the leeks.</li><li>Eat it hot.</li></ol>
      <ul><li>Privacy</li><li>Contact</li></ul>`,
    [
      [
        'Tart',
        '1 sheet pastry | 3 large leeks | 1 egg | Cream, for serving',
        'Roll out the pastry. | Bake it with the leeks. | Eat it hot.',
      ],
    ],
  ],
  [
    'each part’s ingredients in three systems of units',
    `<h1>Stew</h1><h2>Ingredients</h2><p>Metric</p><p><b>For the pickle</b></p>
      <ul><li>50 g cucumber</li><li>1 shallot</li></ul><ul class="hidden"><li>1.8 oz cucumber</li><li>1 shallot</li></ul>
      <ul class="hidden"><li>1.8 oz cucumber</li><li>1 shallot</li></ul><p><b>For the stew</b></p>
      <ul><li>250 g beef</li><li>150 ml cream</li></ul><ul class="hidden"><li>9 oz beef</li><li>5 fl oz cream</li></ul>
      <ul class="hidden"><li>9 oz beef</li><li>0.6 cup cream</li></ul><h2>Details</h2><ul><li>Cuisine: Russian</li></ul>
      <h2>Method</h2><ol><li>Slice the cucumber.</li><li>Fry the beef.</li></ol>`,
    [
      [
        'Stew',
        'pickle: 50 g cucumber | pickle: 1 shallot | stew: 250 g beef | stew: 150 ml cream',
        'Slice the cucumber. | Fry the beef.',
      ],
    ],
  ],
  [
    'two kinds of muffins that share all ingredients but one',
    page(
      ['blueberries', 'raspberries'].map((berries) => ({
        '@type': 'Recipe',
        name: `Muffins with ${berries}`,
        recipeIngredient: [...MUFFIN_FOODS, berries],
      })),
    ),
    [
      ['Muffins with blueberries', [...MUFFIN_FOODS, 'blueberries'].join(' | '), ''],
      ['Muffins with raspberries', [...MUFFIN_FOODS, 'raspberries'].join(' | '), ''],
    ],
  ],
  [
    'a product to buy below each ingredient',
    page(
      {
        ...soup,
        recipeIngredient: ['2 leeks', '1 tsp salt', '4 tbsp butter', '1 l stock'],
        recipeInstructions: 'Boil it all.',
      },
      `<h2>Ingredients</h2><ul>${['2 leeks', '1 tsp salt', '4 tbsp butter', '1 l stock'].map((food) => `<li>${food}</li><li>Best ${food}, 3 lbs</li><li>1 item needed</li>`).join('')}</ul>
      <h2>Method</h2><p>Boil it all.</p>`,
    ),
    [['Soup', '2 leeks | 1 tsp salt | 4 tbsp butter | 1 l stock', 'Boil it all.']],
  ],
  [
    'two kinds of biscuits with nearly the same ingredients',
    page({
      ...soup,
      recipeIngredient: [
        'Vanilla biscuits:\n200 g flour\n3 eggs\n100 g sugar\n1 tbsp vanilla',
        'Chocolate biscuits:\n200 g flour\n3 eggs\n100 g sugar\n20 g cocoa',
      ],
      recipeInstructions: 'Mix and bake them.',
    }),
    [
      [
        'Soup',
        [
          'Vanilla biscuits: 200 g flour | Vanilla biscuits: 3 eggs | Vanilla biscuits: 100 g sugar',
          'Vanilla biscuits: 1 tbsp vanilla | Chocolate biscuits: 200 g flour | Chocolate biscuits: 3 eggs',
          'Chocolate biscuits: 100 g sugar | Chocolate biscuits: 20 g cocoa',
        ].join(' | '),
        'Mix and bake them.',
      ],
    ],
  ],
  [
    'foods below “To serve”, tips above the method, and headings with pictures',
    `<h1>Noodles</h1><h2>🛒 Ingredients</h2><p>6 chicken legs<br>40 g sugar</p><p><b>To serve:</b></p><p>300 g noodles<br>2 carrots</p>
      <h2>🔧 Tools you’ll need</h2><ul><li>A pan</li></ul><h2>💡 Pro tips</h2><ul><li>Fry the legs in two batches.</li></ul>
      <h2>👩‍🍳 How to make chicken noodles</h2><h3>Step 1: Prepare</h3><p>Cook the noodles.</p><h3>Step 2: Fry</h3><p>Fry the legs until brown.</p>
      <h2>🧊 Storage tips</h2><ul><li>Freeze it for a month.</li></ul>`,
    [
      [
        'Noodles',
        '6 chicken legs | 40 g sugar | To serve: 300 g noodles | To serve: 2 carrots',
        'Cook the noodles. | Fry the legs until brown.',
      ],
    ],
  ],
  [
    'a part of the method called "Cooking" that begins with a remark',
    `<h1>Stew</h1><h2>Ingredients</h2><ul><li>1 lb beef</li><li>2 leeks</li></ul><h2>Freezing:</h2><p>Brown the beef.</p>
      <h2>Cooking:</h2><p>Use a big pot.</p><p>Combine it all and simmer for 2 hours.</p>`,
    [
      [
        'Stew',
        '1 lb beef | 2 leeks',
        'Brown the beef. | Use a big pot. | Combine it all and simmer for 2 hours.',
      ],
    ],
  ],
  [
    'the same ingredient list above and below a method with a long heading',
    `<h1>Fondue</h1><h2>Ingredients</h2><ul><li>450 g cheese</li><li>1 cup beer</li></ul><h3>Directions to make this fondue at home with friends and their children</h3>
      <ul><li>Toss the cheese with flour.</li><li>Simmer the beer and stir it in.</li></ul>
      <h2>Ingredients</h2><ul><li>450 g cheese</li><li>1 cup beer</li></ul>`,
    [
      [
        'Fondue',
        '450 g cheese | 1 cup beer',
        'Toss the cheese with flour. | Simmer the beer and stir it in.',
      ],
    ],
  ],
  [
    'a sauce whose own recipe follows',
    `<title>Chicken</title><h1>Chicken</h1><p>Serves 6</p><ul><li>6 chicken breasts</li><li>1 cup flour</li><li>2 tbsp oil</li><li>Vinaigrette (recipe follows)</li></ul>
      <p>Dip the chicken in flour.</p><p>Fry it in the oil and toss the salad with the vinaigrette.</p>
      <p>Vinaigrette (makes 1 cup)</p><ul><li>¼ cup lemon juice</li><li>½ cup oil</li></ul><p>Whisk the juice into the oil.</p>`,
    [
      [
        'Chicken, Serves 6',
        '6 chicken breasts | 1 cup flour | 2 tbsp oil | Vinaigrette (recipe follows) | Vinaigrette: ¼ cup lemon juice | Vinaigrette: ½ cup oil',
        'Dip the chicken in flour. | Fry it in the oil and toss the salad with the vinaigrette. | Whisk the juice into the oil.',
      ],
    ],
  ],
  [
    'headings in a language whose verbs the parser doesn’t know',
    `<h1>Soep</h1><h2>Ingrediënten</h2><ul><li>2 preien</li><li>1 l bouillon</li></ul><h2>Bereiding</h2>
      <p>Snijd de prei in ringen.</p><p>Kook alles tien minuten.</p>`,
    [['Soep', '2 preien | 1 l bouillon', 'Snijd de prei in ringen. | Kook alles tien minuten.']],
  ],
  [
    'no headings, an unknown language, and the last step below the list of steps',
    `<h1>Soep</h1><p>4 personen</p><ul><li>2 preien</li><li>1 l bouillon</li><li>3 wortels</li><li>zout</li></ul>
      <ol><li>Snijd de preien en de wortels in ringen.</li><li>Doe alles met de bouillon in een pan.</li></ol>
      <p>Breng de soep op smaak met zout.</p><h3>Reacties</h3><p>Lekker met 2 uien erbij!</p>`,
    [
      [
        'Soep, 4 personen',
        '2 preien | 1 l bouillon | 3 wortels | zout',
        'Snijd de preien en de wortels in ringen. | Doe alles met de bouillon in een pan. | Breng de soep op smaak met zout.',
      ],
    ],
  ],
  [
    'an article next to numbered headlines',
    `<h1>Storm hits coast</h1><h2>Most read</h2><ul><li>1 Storm closes schools</li><li>2 Ferry leaves harbour</li>
      <li>3 Minister visits island</li></ul><p>The storm reached the harbour last night.</p>
      <p>The minister said that the island had no power.</p>`,
    [],
  ],
  [
    'a list of goods, one of which has a unit',
    `<h1>Emmers</h1><ul><li>1 l emmer</li>${EMMERS.map((emmer) => `<li>2 ${emmer}</li>`).join('')}</ul>
      <p>Deze emmers zijn blauw, rood, groen of geel.</p>`,
    [],
  ],
  [
    'both headings side by side, as tabs, and only a number above each step',
    `<title>Soup</title><h1>Soup</h1><h2>Ingredients</h2><h2>Method</h2><ul><li>2 leeks</li><li>1 l stock</li><li>50 g butter</li></ul>
      <h3>1</h3><p>Fry the leeks in butter.</p><h3>2</h3><p>Pour in the stock and simmer it.</p>`,
    [
      [
        'Soup',
        '2 leeks | 1 l stock | 50 g butter',
        'Fry the leeks in butter. | Pour in the stock and simmer it.',
      ],
    ],
  ],
  [
    'some ingredients only above the step that needs them',
    `<h1>Cutlets</h1><p>2 servings</p><p>• 15 g cheese<br>• 1 lemon<br>• 1 egg</p><p>1Grate the cheese and beat it with the egg.</p>
      <p>• 2 cutlets</p><p>2Dip them in it.</p><p>• 1 tbsp oil<br>• 1 lemon</p><p>3Fry them in the oil.</p><p>Eat them hot.</p>`,
    [
      [
        'Cutlets, 2 servings',
        '15 g cheese | 1 lemon | 1 egg | 2 cutlets | 1 tbsp oil',
        'Grate the cheese and beat it with the egg. | Dip them in it. | Fry them in the oil. | Eat them hot.',
      ],
    ],
  ],
  [
    'only the names of the steps in the data',
    page(
      { ...soup, recipeInstructions: ['Cook the leek', 'Serve'] },
      `<h2>Ingredients</h2><ul><li>1 leek</li></ul><h2>Method</h2><p>Cook the leek</p><p>Slice it and simmer it in plenty of salted water until it is soft.</p>
      <p>Serve</p><p>Ladle it into bowls and sprinkle with pepper.</p>`,
    ),
    [
      [
        'Soup',
        '1 leek',
        'Cook the leek | Slice it and simmer it in plenty of salted water until it is soft. | Serve | Ladle it into bowls and sprinkle with pepper.',
      ],
    ],
  ],
  [
    'all steps once more, with photos',
    page(
      { ...soup, recipeInstructions: ['Slice the leek.', 'Simmer it until soft.'] },
      `<h2>Ingredients</h2><ul><li>1 leek</li></ul><h2>Method</h2><ol><li>Slice the leek.</li><li>Simmer it until soft.</li></ol>
      <h2>How to make soup – step by step</h2><p>Slice one leek into rings.</p><p>Simmer the leek until it is soft.</p>`,
    ),
    [['Soup', '1 leek', 'Slice the leek. | Simmer it until soft.']],
  ],
  [
    'a powdered drink in a shop',
    '<h1>Powder</h1><h2>Ingredients</h2><p>Milk, cocoa.</p><h2>Directions</h2><p>Mix it with water.</p>',
    [],
  ],
  [
    'instructions for painting a door',
    `<h1>Paint a door</h1><h2>What you need</h2><ul><li>1 l paint</li><li>2 brushes</li></ul>
      <h2>Steps</h2><ol><li>Sand the door.</li><li>Paint it.</li></ol>`,
    [],
  ],
  [
    'a food supplement',
    '<h1>Zinc</h1><h2>Ingredients</h2><ul><li>Zinc 10 mg</li></ul><h2>Directions</h2><p>Take one a day.</p>',
    [],
  ],
  [
    'play dough',
    `<h1>Play dough</h1><h2>Ingredients</h2><ul><li>2 cups flour</li><li>1 cup salt</li></ul>
      <h2>Method</h2><p>Mix, cook and knead it.</p>`,
    [],
  ],
  [
    'compost tea',
    `<h1>Compost tea</h1><h2>Ingredients</h2><ul><li>2 cups compost</li><li>4 l water</li></ul>
      <h2>Method</h2><p>Mix it and let it soak.</p>`,
    [],
  ],
  [
    'two parts with the same foods, and a step that comes twice',
    `<h1>Streusel cake</h1><h2>Ingredients</h2><h3>Dough</h3>
      <ul><li>300 g flour</li><li>100 g butter</li></ul><h3>Crumble</h3>
      <ul><li>100 g flour</li><li>70 g butter</li></ul>
      <h2>Method</h2><ol><li>Knead the dough.</li><li>Cover and let rise for one hour.</li>
      <li>Roll it out.</li><li>Cover and let rise for one hour.</li><li>Bake for 30 minutes.</li></ol>`,
    [
      [
        'Streusel cake',
        'Dough: 300 g flour | Dough: 100 g butter | Crumble: 100 g flour | Crumble: 70 g butter',
        'Knead the dough. | Cover and let rise for one hour. | Roll it out. | Cover and let rise for one hour. | Bake for 30 minutes.',
      ],
    ],
  ],
  [
    'spices that end in the same word',
    page({
      ...soup,
      recipeIngredient: ['chili', 'garlic', 'onion', 'mustard'].map(
        (spice) => `1 tsp ${spice} powder`,
      ),
      recipeInstructions: 'Mix them.',
    }),
    [
      [
        'Soup',
        '1 tsp chili powder | 1 tsp garlic powder | 1 tsp onion powder | 1 tsp mustard powder',
        'Mix them.',
      ],
    ],
  ],
  [
    'a video with the recipe in its description',
    page({ '@type': 'VideoObject', description: 'Soup\nIngredients:\n1 leek\nMethod:\nBoil it.' }),
    [['Soup', '1 leek', 'Boil it.']],
  ],
  [
    'scripts and invalid values in the data',
    page({
      '@type': 'Recipe',
      name: '<img src=x onerror=alert(1)>Soup\u202e',
      recipeIngredient: ['<script>alert(1)</script>1 leek', { name: 'salt' }, 7, null],
      recipeInstructions: [[[[[[[[[[[['too deep']]]]]]]]]]], 'Boil.\0'],
    }),
    [['Soup', 'alert(1) 1 leek | salt', 'Boil.']],
  ],
])('finds the recipes, if there are any, on a page with %s', (_what, html, recipes) => {
  const url = 'https://page.test/soup'
  const reading = readFetched({ url, type: 'text/html', bytes: Buffer.from(html) })
  expect(reading.ok && reading.page.recipes.map(inShort)).toEqual(recipes)
})

const SHORT_RECIPE = '<h2>Ingredients</h2><p>1 leek</p><h2>Method</h2><p>Boil it for an hour.</p>'
test.each([
  [
    'the visible notes, if the data has none',
    page(
      { ...soup, recipeInstructions: 'Boil it for an hour.' },
      `${SHORT_RECIPE}<p>Notes: It keeps for three days.</p><p>To keep it warm, use a thermos flask.</p>`,
    ),
    { notes: ['It keeps for three days.', 'To keep it warm, use a thermos flask.'] },
  ],
  [
    'a number of servings above the name of the first part',
    `<h1>Bread</h1><h2>Ingredients</h2><p>2</p><h3>Dough</h3>
      <ul><li>20 g oil</li><li>50 g flour</li></ul><h2>Steps</h2><p>Mix the flour with the oil.</p>`,
    {
      ingredients: [
        { text: '20 g oil', group: 'Dough' },
        { text: '50 g flour', group: 'Dough' },
      ],
    },
  ],
  [
    'another part below a food without an amount',
    `<p>Dressing<br>1 cup yogurt<br>1 tsp sugar<br>1 tbsp mint<br>Kosher salt</p><p>Assembly<br>2 cucumbers</p>
      <p>Mix yogurt, sugar and mint.</p><p>Slice the cucumbers and stir them in.</p>`,
    {
      ingredients: [
        { text: '1 cup yogurt', group: null },
        { text: '1 tsp sugar', group: null },
        { text: '1 tbsp mint', group: null },
        { text: 'Kosher salt', group: null },
        { text: '2 cucumbers', group: 'Assembly' },
      ],
    },
  ],
  [
    'the tools, without the site navigation below',
    `${SHORT_RECIPE}<h2>Tools</h2><p>Blender</p><p>Links</p><ul><li>Recipes</li><li>Books</li></ul>`,
    { equipment: ['Blender'] },
  ],
])('reads %s', (_what, html, recipe) => {
  const url = 'https://page.test/soup'
  const reading = readFetched({ url, type: 'text/html', bytes: Buffer.from(html) })
  expect(reading).toMatchObject({ page: { recipes: [recipe] } })
})

test.each([
  [
    'incomplete',
    'an amount without its unit',
    '<li>195 carrots</li><li>2 leeks</li><li>1 l stock</li>',
  ],
  ['complete', 'units for all amounts', '<li>195 g carrots</li><li>2 leeks</li><li>1 l stock</li>'],
  [
    'complete',
    'calories below the ingredients',
    '<li>195 g carrots</li><li>2 leeks</li><li>1 l stock</li></ul><p>Energy</p><ul><li>335kcal 17%</li>',
  ],
  [
    'incomplete',
    'a food that the recipe lacks',
    '<li>200 g carrots</li><li>2 leeks</li><li>1 l stock</li></ul><p>Allergens</p><p>Celery</p><p>Origin</p><ul><li>1 tbsp mustard</li>',
  ],
])('considers a recipe %s if its page has %s', (completeness, _what, items) => {
  const html = `<h1>Soup</h1><ul>${items}</ul><p>Fry the carrots and boil the leeks in stock.</p>`
  const url = 'https://page.test/soup'
  const reading = readFetched({ url, type: 'text/html', bytes: Buffer.from(html) })
  const isCut = completeness === 'incomplete'
  expect(reading.ok && reading.page.recipes.map((recipe) => recipe.isCut)).toEqual([isCut])
})

const FOODS = '2 leeks, 3 onions, 1 l stock, 50 g butter, 4 carrots, 100 ml cream, parsley'
test.each([
  ['incomplete', 'only the first of many steps', FOODS, 'Slice the leeks.'],
  ['complete', 'all steps', FOODS, 'Fry leeks, onions and carrots in butter, then add the stock.'],
  ['complete', 'a step that names no food', FOODS, 'Blend everything.'],
  [
    'complete',
    'all steps in Korean',
    '두부 1모, 양파 1개, 대파 1대, 마늘 3쪽, 소금, 김치 300g, 고추 2개',
    '김치, 양파와 마늘을 볶고 두부를 넣는다.',
  ],
  [
    'complete',
    'all steps in Hindi',
    '2 प्याज, 3 लहसुन, 1 कप चावल, नमक, तेल, 500 ग्राम आलू, मिर्च',
    'तेल में प्याज, लहसुन और आलू भूनें।',
  ],
])('considers a recipe %s if its data has %s', (completeness, _what, foods, step) => {
  const recipe = { ...soup, recipeIngredient: foods.split(', '), recipeInstructions: [step] }
  const html = page(recipe)
  const url = 'https://page.test/soup'
  const reading = readFetched({ url, type: 'text/html', bytes: Buffer.from(html) })
  const isCut = completeness === 'incomplete'
  expect(reading.ok && reading.page.recipes.map((recipe) => recipe.isCut)).toEqual([isCut])
})

test.each([
  ['German', 'Zutaten\n2 Eier\nZubereitung\nEier kochen.'],
  ['French', 'Ingrédients\n2 œufs\nPréparation\nCuire les œufs.'],
  ['Spanish', 'Ingredientes\n2 huevos\nPreparación\nCocer los huevos.'],
  [
    'printed',
    'Ziti\nIngredients:\n1 pound ziti\n6 oz. cheese\n1 cup cream\nBoil the ziti for about 8\nminutes. Add the cheese and the\ncream.',
  ],
])('finds a recipe in a %s file', (_kind, text) => {
  expect(recipesInText({ text, isMarkdown: false })).toHaveLength(1)
})

test.each([
  [
    'in a letter',
    'Plum cake\n\nDear Ada, I weighed it for you on Sunday.\n\nTake 300 g flour, 2 eggs and 1 kg plums.\n\nBake it for 40 minutes.\n\nKisses, Ilse',
    ['300 g flour | 2 eggs | 1 kg plums'],
  ],
  [
    'on a card without instructions',
    'Pumpkin pie\n\n1 cup sugar\n2 eggs\n1 can pumpkin',
    ['1 cup sugar | 2 eggs | 1 can pumpkin'],
  ],
  ['in a packing list', 'Paris\n\n2 shirts\n3 socks\n1 toothbrush', []],
])('finds the recipe %s only if the person asks', (_where, text, foods) => {
  const find = (isRecipe: boolean) =>
    recipesInText({ text, isMarkdown: true, isRecipe }).map(({ recipe }) => inShort(recipe)[1])
  expect(find(false)).toEqual([])
  expect(find(true)).toEqual(foods)
})

test('finds a recipe in a language it doesn’t know if the person asks', () => {
  const text =
    'Naleśniki\n\n2 szklanki mąki\n2 jajka\nszczypta soli\n\nWszystko zmiksować i odstawić.\nSmażyć cienkie na dobrze rozgrzanej patelni.'
  const found = recipesInText({ text, isMarkdown: true, isRecipe: true })
  expect(found.map(({ recipe }) => inShort(recipe)[1])).toEqual([
    '2 szklanki mąki | 2 jajka | szczypta soli',
  ])
})

test('finds thirty recipes in a file without headings if the person asks', () => {
  const foods = '200 g flour\n2 eggs\n300 ml milk'
  const text = Array.from(
    { length: 30 },
    (_, index) => `Cake ${index}\n${foods}\n\nMix it\nFry 5 min`,
  )
  const found = recipesInText({ text: text.join('\n\n'), isMarkdown: false, isRecipe: true })
  expect(found).toHaveLength(30)
})

test('keeps only the first 200 of ten thousand ingredients', () => {
  const recipeIngredient = Array.from({ length: 10_000 }, (_, index) => `${index} eggs`)
  const steps = { recipeInstructions: 'x'.repeat(1_000_000) }
  const html = page([{ ...soup, recipeIngredient, ...steps }])
  const url = 'https://page.test/soup'
  const reading = readFetched({ url, type: 'text/html', bytes: Buffer.from(html) })
  const recipes = reading.ok ? reading.page.recipes : []
  expect(recipes.map(({ ingredients, isCut }) => [ingredients.length, isCut])).toEqual([
    [200, true],
  ])
  expect(JSON.stringify(recipes).length).toBeLessThan(100_000)
})
