import { expect, test } from 'vitest'
import { readFetched } from '../../links/readFetched'
import type { FoundRecipe } from './foundRecipe'
import { recipesInText } from './recipesInText'

/**
 * Each recipe as somebody wrote it. The first column says what a line becomes: `t` the title, `g` the name of a part, `i`
 * an ingredient, `s` a step, `+` the rest of the line above. Other lines are in none of these.
 */
const RECIPES: [form: string, marked: string][] = [
  [
    'a comma within an ingredient',
    `
t Roast lamb
  Ingredients
i - 1 leg of lamb, bone in
i - 4 garlic cloves
i - 1kg potatoes
  Method
s 1. Roast for 90 minutes.`,
  ],
  [
    'a line that ends within parentheses',
    `
t Leek soup
  Ingredients
i 3 leeks, sliced (keep the green
+ parts for the stock)
i 50 g butter
  Method
s Fry the leeks in butter for 10 minutes.`,
  ],
  [
    'a Polish word that ends in “ła”',
    `
t Placek
  Składniki
i 100 g masła
i szczypta soli
  Przygotowanie
s Piec 40 minut.`,
  ],
  [
    'a comma after each ingredient',
    `
t Pancakes
  Ingredients
i 200 g flour,
i 3 eggs,
i 400 ml milk,
i vanilla,
i a pinch of salt
  Method
s Whisk everything.
s Fry in butter.`,
  ],
  [
    'a long last ingredient',
    `
t Mince and tatties
  serves 4

i 500g beef mince
i 1 onion, chopped
i 2 carrots, diced
i crusty bread and plenty of salted butter, to serve

s Brown the mince with the onion and carrots for 10 minutes.
s Simmer 30 minutes and season.`,
  ],
  [
    'the amounts after the foods',
    `
t Crostata

i Farina gr. 300
i Burro gr. 150
i zucchero gr. 100
i 1 uovo

s Impastare tutto e cuocere in forno per 40 minuti.`,
  ],
  [
    'a part in sentences above the list for another part',
    `
t Pumpkin roll

s The eggs first: beat them well, fold in the flour and bake for 15 minutes. Makes 12 slices.

g Filling:
i 2 cups powdered sugar
i 8 oz cream cheese
i 1/2 tsp vanilla

s Beat well and spread on the roll.`,
  ],
  [
    'steps that name no food',
    `
t Banana bread

i 3 bananas
i 1 c sugar
i 1 egg
i 1 1/2 c flour

s Mash, mix, bake 1 hr at 325.`,
  ],
  [
    'a mail',
    `
  Hi Tom,

  here is the lasagne you asked for. It feeds six of us easily.

i 500 g mince
i 2 tins of tomatoes
i 1 onion
i 12 lasagne sheets
i a big handful of grated cheese for the top

s Fry the onion and the mince, add the tomatoes and simmer for half an hour.
s Layer it with the sheets, put the cheese on top and bake at 180 for 40 minutes.

  Love,
  Mum`,
  ],
  [
    'a grandmother’s card',
    `
t Nana's Scones
i 8 oz S.R. flour
i 2 oz marg
i 1 egg
i milk to mix
i pinch salt
i handful of sultanas if liked
s Rub marg into flour.
s Add egg and milk.
s Bake hot oven 10 mins.`,
  ],
  [
    'a page’s recipe pasted as plain text',
    `
  Print Pin
  5 from 17 votes
t Banana cake
  This banana cake is simple to make.
  Prep Time 10 minutes
  Course Dessert
  Ingredients
i 3 bananas
i 3 eggs
  Instructions
s Mash the bananas with the eggs.
s Bake for 40 minutes.
  Video
  Did you make this recipe?`,
  ],
  [
    'the names of parts in a list without empty lines, and an ingredient without an amount',
    `
t Lemon bars

g Shortbread
i 200 g butter
i 300 g flour
i Salt
i 50 g sugar
g Lemon curd filling
i 4 eggs
i 2 lemons

s Press the dough into a tin and bake for 20 minutes.
s Whisk the eggs with the lemon juice, pour over and bake for 15 minutes.`,
  ],
  [
    'names of parts that are foods themselves',
    `
t Burrito bowl

g Chicken
i 500 g chicken thighs
i 1 tbsp oil
g Rice
i 200 g rice
i 1 lime

s Fry the chicken for 10 minutes.
s Boil the rice for 12 minutes.`,
  ],
  [
    'a first ingredient that could also name a part',
    `
t # Salad
  ## Ingredients
i - Dressing
i - Lettuce
i - Tomatoes
  ## Method
s 1. Mix the lettuce and the tomatoes with the dressing.`,
  ],
  [
    'ingredients without amounts, one of them an unknown food',
    `
t Dal

i Salt
i 200 g lentils
i 2 onions
i Asafoetida
i 1 tbsp oil
i 2 tomatoes

s Boil the lentils for 20 minutes.
s Fry the onions and stir everything in.`,
  ],
  [
    'the names of parts above their amounts',
    `
t Cinnamon rolls
  Ingredients
g Dough
i 500 g flour
i 250 ml milk
i 7 g yeast
g Filling
i 1/2 cup brown sugar
i 2 tbsp cinnamon
  Method
s Knead the dough and let it rise for 1 hour.
s Spread the filling and roll it up.
s Bake for 25 minutes.`,
  ],
  [
    'a part without headings',
    `
t Cinnamon rolls

i 500 g flour
i 250 ml milk
i 7 g yeast
g Filling
i 1/2 cup brown sugar
i 2 tbsp cinnamon

s Knead the dough and let it rise for 1 hour.
s Spread the filling, roll it up and bake for 25 minutes.`,
  ],
  [
    'bullets below a bullet',
    `
t Fish tacos
  Ingredients
i - 400 g cod
i - 8 tortillas
g - Salsa
i   - 2 tomatoes
i   - 1 lime
  Method
s 1. Fry the cod for 5 minutes.
s 2. Chop the salsa and serve it in the tortillas.`,
  ],
  [
    'times below a German heading',
    `
t Kartoffelsuppe
  Zutaten für 4 Portionen
i 1 kg Kartoffeln
i 2 Zwiebeln
i 1 Liter Gemüsebrühe
i 1 Becher Sahne
  Zubereitung
  Arbeitszeit ca. 30 Minuten
  Gesamtzeit ca. 1 Stunde
s Die Kartoffeln schälen und würfeln.
s Alles in der Brühe 20 Minuten kochen.
s Mit der Sahne pürieren.`,
  ],
  [
    'facts around the steps',
    `
t Banana bread
  Ingredients
i 3 ripe bananas
i 200 g flour
i 100 g sugar
  Method
  Prep time: 15 min
  Cook time: 1 hour
s Mash the bananas.
s Mix in the flour and sugar.
s Bake for 1 hour.
  Rating: 4/5`,
  ],
  [
    'a French risotto',
    `
t Risotto aux champignons

i 300 g de riz
i 250 g de champignons
i 1 oignon
i 1 l de bouillon
i 50 g de beurre
i 10 cl de vin blanc

s Faire fondre le beurre et faire revenir l’oignon.
s Ajouter le riz et le vin, puis le bouillon peu à peu pendant 18 minutes.`,
  ],
  [
    'a French mail',
    `
  Bonjour Claire,

  Voici la recette de maman :

t Gâteau au yaourt
i 1 pot de yaourt
i 2 pots de sucre
i 3 pots de farine
i 3 œufs
i 1/2 pot d’huile
i 1 sachet de levure

s Mélanger le yaourt et le sucre, puis les œufs.
s Ajouter la farine, la levure et l’huile.
s Cuire 35 minutes à 180°C.

  Bises,
  Anne`,
  ],
  [
    'German parts',
    `
t Käsekuchen
g Für den Teig:
i 200 g Mehl
i 75 g Zucker
i 1 Ei
g Für die Füllung:
i 1 kg Quark
i 4 Eier
i 1 Päckchen Vanillepudding
i abgeriebene Schale einer unbehandelten Zitrone und etwas Saft

s Aus den Zutaten einen Teig kneten und 30 Min. kalt stellen.
s Quark, Eier und Pudding verrühren und auf den Teig geben.
s Bei 175 Grad 1 Stunde backen.`,
  ],
  [
    'a German card',
    `
t Omas Apfelkuchen
i 1/2 Pfund Mehl
i 125 g Butter
i 2 Eier
i 1 kg Äpfel
i Zimt und Zucker
s Butter schaumig rühren, Eier dazu.
s Mehl unterrühren, Äpfel drauf.
s 45 Min. backen.`,
  ],
  [
    'a copied web page',
    `
  Jump to Recipe
  Print

t # Easy Chicken Curry
  Prep Time 10 mins
  Cook Time 25 mins
  Servings 4

  ## Ingredients
i - 2 tbsp vegetable oil
i - 1 large onion, diced
i - 500 g chicken thighs, boneless
i - 400 ml coconut milk
i - fresh coriander and steamed basmati rice, to serve
  ## Instructions
s 1. Fry the onion in the oil until golden, about 8 minutes.
s 2. Add the chicken and the coconut milk.
s 3. Simmer for 15 minutes and serve with rice.
  ## Nutrition
  Calories: 450 kcal`,
  ],
  [
    'a German web page',
    `
t <h1>Linseneintopf</h1>
  <p>Arbeitszeit: 20 Minuten</p>
  <h2>Zutaten</h2>
i <ul><li>250 g Linsen</li>
i <li>2 Möhren</li>
i <li>1 Stange Lauch</li>
i <li>Salz und Pfeffer</li></ul>
  <h2>Zubereitung</h2>
  <p>Gesamtzeit ca. 1 Stunde</p>
s <p>Die Möhren und den Lauch schneiden.</p>
s <p>Alles mit den Linsen 40 Minuten kochen.</p>
  <h2>Kommentare</h2>
  <p>Schmeckt auch mit 2 Würstchen.</p>`,
  ],
  [
    'a French web page',
    `
t <h1>Ratatouille</h1>
  <h2>Ingrédients pour 4 personnes</h2>
i <ul><li>2 aubergines</li>
i <li>3 courgettes</li>
i <li>1 kg de tomates</li>
i <li>huile d’olive</li></ul>
  <h2>Préparation</h2>
s <ol><li>Couper les légumes.</li>
s <li>Faire revenir les aubergines dans l’huile d’olive.</li>
s <li>Laisser mijoter 45 minutes.</li></ol>`,
  ],
  [
    'a post with emoji',
    `
t Protein pancakes

  🛒 Ingredients:
i ▪️ 1 banana
i ▪️ 2 eggs
i ▪️ 40 g oats

  👩‍🍳 Method:
s 1️⃣ Blend it all
s 2️⃣ Fry for 2 minutes a side

  Save this for later! 💾`,
  ],
  [
    'a text message',
    `
i 2 tins chickpeas
i 1 tin coconut milk
i 1 onion
i bit of ginger and a couple of garlic cloves if you have them
s fry the onion and ginger
s chuck the rest in, 20 mins`,
  ],
  [
    'English steps for German foods',
    `
t Spätzle
  Zutaten
i 400 g Mehl
i 4 Eier
i 1 TL Salz
i 150 ml Wasser
  Method
s Mix the flour, eggs, salt and water.
s Press the dough into boiling water.
s They are done when they float, after about 2 minutes.`,
  ],
  [
    'each heading in two languages',
    `
t Crêpes / Pancakes
  Ingrédients / Ingredients
i 250 g farine / flour
i 4 œufs / eggs
i 50 cl lait / milk
  Préparation / Method
s Mélanger la farine, les œufs et le lait.
s Cuire les crêpes 2 minutes.`,
  ],
  [
    'boxes to tick',
    `
t Guacamole
  Ingredients
i - [ ] 3 avocados
i - [x] 1 lime
i - [ ] half a red onion
i - [ ] salt
  Steps
s 1. Mash the avocados.
s 2. Stir in the rest.`,
  ],
  [
    'numbered ingredients',
    `
t Omelette
  Ingredients
i 1. 3 eggs
i 2. 20 g butter
i 3. chives
  Method
s 1. Beat the eggs.
s 2. Fry them in the butter for 3 minutes.`,
  ],
  [
    'amounts after the foods',
    `
t Flapjacks
  Ingredients
i Butter 150 g
i Oats 250 g
i Golden syrup - 4 tbsp
i Sugar: 75 g
  Method
s Melt the butter with the syrup and sugar.
s Stir in the oats and bake for 25 minutes.`,
  ],
  [
    'lines broken by the width of a page',
    `
t Moussaka
  Ingredients
i 2 aubergines, sliced and
+ salted
i 500 g lamb mince
i 1 tin of tomatoes, chopped, or
+ passata
i 300 ml white sauce
  Method
s Fry the aubergines until they are
+ golden on both sides.
s Brown the mince and add the tomatoes.
s Layer and bake for 45 minutes.`,
  ],
  [
    'a slow cooker',
    `
t Pulled pork
i 2 kg pork shoulder
i 1 bottle bbq sauce
i 2 onions
i soft white rolls, coleslaw and pickles, to serve
s Put everything but the rolls in the slow cooker, 8 hours on low.
s Shred it with two forks.`,
  ],
  [
    'a drink',
    `
t Negroni
  Ingredients
i 30 ml gin
i 30 ml Campari
i 30 ml sweet vermouth
i Orange peel, to garnish
  Method
s Stir with ice for 30 seconds.
s Strain and garnish.`,
  ],
  [
    'several parts with their own blank lines',
    `
t Country loaf

g Poolish
i 100 g flour
i 100 g water
i a pinch of yeast

g Dough
i 400 g flour
i 250 g water
i 10 g salt

s Mix the poolish and leave it overnight.
s Add the rest, knead and let it rise for 2 hours.
s Bake at 230 °C for 40 minutes.`,
  ],
  [
    'American amounts',
    `
t Chili
  Serves 6

  Ingredients
i 1 lb ground beef
i 1 (14 oz) can diced tomatoes
i 2 cans kidney beans, drained
i 1 packet chili seasoning
i Shredded cheese, sour cream and scallions for topping
  Directions
s 1. Brown the beef and drain.
s 2. Add everything else and simmer for 30 minutes.
  Notes
  Freezes well.`,
  ],
  [
    'a remark between the foods',
    `
t Shortbread
i 150 g flour
i 100 g butter (the good one)
i 50 g sugar
i plus a little extra sugar for sprinkling over at the end
s Rub the butter into the flour, then add the sugar.
s Bake for 20 minutes.`,
  ],
  [
    'an optional part',
    `
t Hummus
  Ingredients
i 1 tin chickpeas
i 2 tbsp tahini
i 1 lemon
g Optional:
i 1 tsp cumin
i paprika
  Method
s Blend it all until smooth.`,
  ],
  [
    'Swiss measures',
    `
t Älplermagronen
  für 4 Personen
i 300 g Magronen
i 400 g Kartoffeln
i 2 dl Rahm
i 200 g Käse, gerieben
i Apfelmus und geröstete Zwiebelringe nach Belieben dazu

s Kartoffeln würfeln und mit den Magronen 10 Minuten kochen.
s Rahm und Käse dazugeben und schmelzen lassen.`,
  ],
  [
    'labels with their text on the same line',
    `
t Tomato soup
  Ingredients:
i 1 kg tomatoes
i 1 onion
i 500 ml stock
  Method:
s Roast the tomatoes and onion for 40 minutes.
s Blend with the stock.`,
  ],
  [
    'a quoted mail',
    `
  > On Sunday Ann wrote:
  > 
t > Flat bread
  > Ingredients
i > - 250 g flour
i > - 150 g yoghurt
i > - 1 tsp salt
  > Method
s > 1. Mix and knead.
s > 2. Fry each one for 2 minutes.`,
  ],
  [
    'Italian without headings',
    `
t Pasta e ceci

i 200 g di pasta
i 1 barattolo di ceci
i 2 spicchi d’aglio
i un rametto di rosmarino

s Soffriggere l’aglio con il rosmarino.
s Aggiungere i ceci e la pasta e cuocere per 12 minuti.`,
  ],
  [
    'foods that are joined by a word at the line’s end',
    `
t Gravy
  Ingredients
i 2 tbsp flour to
+ thicken
i 500 ml stock or
+ water
i 1 onion for flavour
  Method
s Boil for 10 minutes.`,
  ],
  [
    'salt and pepper on a line of their own',
    `
t Steak
i 2 sirloin steaks
i 30 g butter
i 1 sprig thyme
i salt
i pepper
s Season the steaks.
s Fry them in the butter with the thyme for 3 minutes a side.`,
  ],
  [
    'a story, and a heading below the foods',
    `
  We made this every summer in Brittany, and the children still ask for it.

t Far breton
  Pour 8 personnes
i 220 g de farine
i 130 g de sucre
i 4 œufs
i 75 cl de lait
i 250 g de pruneaux
  Préparation
s Préchauffer le four à 180°C.
s Mélanger la farine, le sucre et les œufs, puis verser le lait.
s Ajouter les pruneaux et cuire une heure.`,
  ],
  [
    'lines that end with their unit or a word such as “with”',
    `
t Apple crumble
  Ingredients
i - 6 apples to fill the dish you bake in
i - 100 g butter
i - 150 g flour
i - custard, to serve it with
i - 80 g sugar
  Method
s - Slice the apples.
s - Rub butter, flour and sugar and scatter over.
s - Bake for 40 minutes.`,
  ],
  [
    'steps that name only the oven’s temperature',
    `
t Oat biscuits

i 1 cup flour
i 1 cup oats
i 1/2 tsp soda
i 1/2 cup butter

s Mix, and bake at 350 degrees.`,
  ],
  [
    'more foods and instructions above and below the method',
    `
t Cinnamon balls

s Preheat the oven to 375 degrees
i 2 cups flour
i 1 cup butter
i 1/2 cup sugar

s Mix it all and shape into balls.
s Bake for 12 minutes.

g Topping
i 2 tbsp sugar
i 1 tbsp cinnamon

  From the kitchen of Ada`,
  ],
  [
    'a method for each part, and a part whose name is a verb',
    `
t Apple tray bake

g Base:
i 3 cups flour
i 1 cup butter
i 1/2 cup milk

s Mix, and roll out to fit a 10 x 15 tin

g Fruit:
i 6 apples
i 1/2 cup sugar
i 1 tsp cinnamon

g Crumble
i 4 oz flour
i 4 oz butter

s Arrange the apples on the base, and scatter the crumble over.
s Bake for 40 minutes.`,
  ],
  [
    'lines of dashes below the headings',
    `
t Plum cake
  =========

  Ingredients
  -----------
i - 300 g flour
i - 100 g butter

  Method
  ------
s - Knead the dough.
s - Put the plums on top.

s 40 min at 180 °C`,
  ],
  [
    'parts of the method, one called “Preparation”, and an amount of water as a step',
    `
t # Seed bread
  ## Ingredients
i - 500 g flour
i - 50 g seeds
i - 300 ml water
  ## Directions
  ### Preparation
s - Soak the seeds in boiling water.
  ### Bread
s - Knead the flour and the seeds.
s - 300 ml cold water
s - Bake for 50 minutes.`,
  ],
  [
    'a part below the method, above a shopping list',
    `
t Plum cake

i 300 g flour
i 100 g butter
i 1 kg plums

s Knead the dough and put the plums on top.
s Bake at 180 °C for 40 minutes.

g Crumble
i 100 g flour
i 60 g cold butter

  For the party
  2 l juice
  24 beers`,
  ],
  [
    'a part with its own step below the method',
    `
t Pflaumenkuchen

i 300 g Mehl
i 100 g Butter
i 1 kg Pflaumen

s Den Teig kneten und mit den Pflaumen belegen.
s 40 Minuten backen.

g Streusel
i 100 g Mehl
i 60 g Butter

s Die Butter mit dem Mehl verkneten.`,
  ],
  [
    'a part below “Method”, and one that the method repeats',
    `
t # Plum cake
  ## Ingredients
g ### dough
i - 300 g flour
i - 100 g butter
  ## Method
  ### Dough
s - 300 g flour
s - Knead it with the butter.
g ### Crumble
i - 100 g flour
i - salt
i - 60 g butter, cut into cubes
s Rub the butter into the flour.
  ## Shopping
  - 2 l milk`,
  ],
  [
    'remarks next to and between ingredients, and in the margin',
    `
t Spinach bake
i 3 pkg. frozen spinach—cook and drain well.
i One can mushrooms, drained.
  Note: fresh ones are fine too.
i 1 c. sour cream
i 2 T. butter
s Mix and put in a dish.
s Bake at 350 for 30 min.
  (Mom uses half the butter!)`,
  ],
  [
    'a part with a colon below the method',
    `
t Shepherd’s pie

i 1 lb. ground beef
i 1 onion, chopped
i 3 T. flour
s Brown the beef and the onion, and simmer 20 min.

g Potatoes:
i 2 cups mashed potatoes
i 1/2 cup milk
s Beat together and spoon on top.
s Bake at 400 for 15 minutes.`,
  ],
  [
    'no heading above the steps, and no full stops',
    `
t Pulled pork
  ## Ingredients
i - pork shoulder
i - 2 onions
i - salt

s Cut the meat into chunks
s Dice the onions
s Simmer it all for 3 hours`,
  ],
  [
    'its first amounts in words',
    `
t Sausage hotpot
  Serves 5

i Eight sausages
i Two onions
i 400g potatoes
i 2 carrots
i 1 tin beans

s Fry the sausages and onions for 10 minutes.
s Add the rest and simmer for 40 minutes.`,
  ],
  [
    'a first ingredient without an amount',
    `
t Enchiladas
i Corn tortillas
i 4 chicken breasts
i 2 cans enchilada sauce
i 1 onion

s Chop the chicken and the onion, then fill the tortillas.
s Bake at 350 for 20 minutes.`,
  ],
  [
    'a range of hours above the foods',
    `
t Beef tacos
  1–2 hours
i 1 lb ground beef
i 8 tortillas
i 1 onion

s Fry the beef and the onion for 10 minutes.
s Serve in tortillas.`,
  ],
  [
    'where to do it before each verb',
    `
t Mango salsa

i 2 cups diced mango
i ½ cup red onion
i juice of 1 lime

s In a bowl, combine the mango and the onion.
s With a fork, mash in the lime juice and chill for 1 hour.`,
  ],
  [
    'steps that repeat some of the amounts',
    `
t Biskuit

i 4 Eier
i 120 g Zucker
i 100 g Mehl
i 2 EL Öl

s 4 Eier trennen, dann 100 g Zucker unterrühren.
s 1 EL Öl zugeben, in 2 Formen füllen und bei 180 °C backen.`,
  ],
  [
    'German foods without amounts, typed without umlauts',
    `
t Bruschetta

i Brot
i getrocknete Tomaten
i Knoblauch
i Basilikum

s Brot roesten und mit Knoblauch einreiben.
s Tomaten wuerfeln, mit Basilikum mischen.`,
  ],
  [
    'French foods without amounts',
    `
t Soupe au pistou

i haricots verts
i courgettes
i coquillettes
i basilic

s Coupe les légumes et fais cuire 45 min.
s Ajoute les pâtes.`,
  ],
  [
    'an Italian amount that ends with a full stop',
    `
t Pasta al pomodoro

i spaghetti
i pomodori
i aglio
i sale e pepe q.b.

s Soffriggere l'aglio, aggiungere i pomodori e cuocere 15 minuti.`,
  ],
  [
    'a food that is also a verb, and a remark before an amount',
    `
t Chilli

i - mince 500g
i - 2 tins kidney beans
i - optional: 50g chocolate
i - 1 onion

s Fry the onion and the mince, then simmer for 1 hour.`,
  ],
  [
    'parts that begin without an amount',
    `
t Fajitas
  6 personnes - 45 min

g Marinade
i handful of coriander
i 2 limes
i 600g chicken

g To serve
i guacamole
i sour cream

s Marinate the chicken for 1 hour, then fry it.`,
  ],
  [
    'chat messages',
    `
t [12/03/24, 18:42] Ada: Scones
i [12/03/24, 18:43] Ada: 225g flour
i 55g butter
i 150ml milk
s 12.03.24, 18:44 - Ada: Rub the butter into the flour, add the milk and bake for 12 min.`,
  ],
  [
    'the rest of its page',
    `
t Pumpkin soup

  Ingredients
i 1 kg pumpkin
i 750 ml stock

  Instructions
s Boil the pumpkin in the stock.

  Nutrition
  Calories: 189kcal

  About Ada
  Hi, I'm Ada. I cook in Sydney.`,
  ],
  [
    'short steps below an empty line, and the size of the tin',
    `
t Ginger cake
i 8oz flour
i 4 eggs
i treacle

s Treacle warm, eggs one at a time.
s 8 inch tin, double lined
s Gas 2 for 1 hr
s Icing when cold`,
  ],
  [
    'a number in its name',
    `
t 3 ingredient scones
i 8 oz flour
i 1/4 pt cream
i 1 can lemonade

s Mix it all.
s Bake at 220 for 12 mins.`,
  ],
  [
    'the head and greeting of a mail above',
    `
  From: Ada
  Subject: Re: that curry

  Hi love

t Curry
i 6 chicken thighs
i 2 onions
i 1 tin coconut milk

s Fry the onions and the chicken.
s Simmer 40 mins.`,
  ],
  [
    'the end of a mail below',
    `
  Hi Marta,

t Curry
i 500 g chicken
i 1 tin coconut milk

s Fry the chicken, add the rest, simmer 10 mins.

  See you on the 14th!
  Lena xx

  --
  Sent from my phone`,
  ],
  [
    'a last step in a mail whose verb is unknown',
    `
  Ciao Anna,

t Torta di mele
i 500 g mele
i 200 g farina
i 3 uova

s Mescolare farina e uova.

s Cuocere in forno 40 minuti.

s Togliere dalla teglia e lasciare raffreddare.`,
  ],
  [
    'an icing with its own method, and a cookie sheet',
    `
t Ginger biscuits
i 200 g flour
i 1 egg

s Mix, and bake 10 min on a greased cookie sheet.

g Butter icing
i 50 g butter
i 100 g icing sugar

s Beat until smooth.`,
  ],
  [
    'something below that is made for it',
    `
t Dal
i 1 mug red lentils
i 4 mugs water

s Boil for 25 min.

g Tadka
i 2 tbsp ghee
i 1 tsp cumin seeds

s Fry it and pour over the dal.`,
  ],
  [
    'more foods below “You’ll also need”, and a list in parentheses',
    `
t Apple crumble

  For the topping you’ll need:

i 4 oz flour
i 1 oz butter
i 1 cup nuts (these could be a handful of almonds, half a cup of pecans, or whatever else you have got)

s Rub the butter into the flour until it looks like crumbs.

  You’ll also need:

i 4 or 5 cooking apples
i a splosh of orange juice

s Peel and chop the apples, and cover them with the topping.
s Bake at 180 °C for 30 minutes.`,
  ],
  [
    'an empty line between all foods, some without an amount',
    `
t Lentil soup

i 2 tbsp olive oil

i 1 large onion

i coarse salt and freshly ground pepper

i 2 bay leaves

i 1 lb green lentils

i squeeze of lemon

i 4 cups stock

s Fry the onion in the oil.

s Add the lentils and the stock and simmer for 40 minutes.`,
  ],
  [
    'a rating and a story above parts that are called like steps',
    `
t Beef stew

  ★★★★☆ 4.6 (47 ratings)

  My mother cooked it every Sunday, and we still do. It is simple and warms you up.

  Servings: 6

g BROWN THE MEAT:
i - 2 lbs beef
i - 3 tbsp flour

g SIMMER THE STEW:
i - 2 cups broth
i - 3 carrots

  Instructions:

s 1. Toss the beef with the flour and sear it.

s 2. Add the broth and the carrots and simmer for 2 hours.`,
  ],
  [
    'two foods, one with a weight and a full stop',
    `
t Pulled pork
i 1 pork butt or roast, about 2 lbs.
i 3 cups barbecue sauce
s 1. Put the pork in the slow cooker, pour the sauce over it and cook for 5 hours.
s 2. Pull it apart with two forks.`,
  ],
  [
    'bullets without a space',
    `
t Pancakes
  makes about 12

i -2 eggs
i -1 cup flour
i -salt

s -Mix everything.
s -Fry for 3 minutes.`,
  ],
  [
    'a heading above the steps that only the next line explains',
    `
t # Crêpes
  ## Ingrédients (pour 4 personnes)
i - 250 g de farine
i - 4 oeufs
i - 50 g de beurre
  ## Ustensiles
  - 1 saladier
  ## Mode opératoire
s - Mettez la farine dans un saladier
s - Ajoutez les œufs`,
  ],
  [
    'several headings above steps',
    `
t # Bread
  ## Ingredients
i - 500 g flour
i - 300 ml water
  ## Prep
s 1. Mix the flour and the water
  ## Baking
s 1. Bake for 30 minutes.
  ## Variations
  - Add seeds to the dough.`,
  ],
  [
    'a smaller heading above a part',
    `
t # Apple cake
i - 500 g apples
i - 200 g flour
i - 100 g butter
s Mix everything and bake it for 40 minutes.
g ## Caramel
i - 150 g sugar
i - 50 ml cream
s Melt the sugar and stir in the cream.`,
  ],
  [
    'labels and the number of pieces above the foods',
    `
t Oat biscuits
  Source: https://page.test/oat-biscuits
  Keywords: biscuits, oats
  20 biscuits
i - 150 g oats
i - 100 g butter
s Mix everything and bake the biscuits for 15 minutes.`,
  ],
  [
    'a bullet before the first food, which has no amount',
    `
i - Olive oil
i - 2 onions
i - 700 ml vegetable stock
s Fry the onions in the oil for 5 minutes and add the stock.`,
  ],
  [
    'a part whose foods read like steps, and ideas below the numbered steps',
    `
t # Truffles
  ## Ingredients
g For the filling:
i - 150 g chocolate
i - 90 ml milk
g For the coating:
i - More chocolate to melt and pour
i - Cocoa powder
  ## Method
s 1. Melt the chocolate with the milk.
  ## How to improve
  - Melt the chocolate more slowly.`,
  ],
  [
    'only the last steps below a label',
    `
t Fish curry
  ingredients:
i 500 g fish
i 2 onions
i sour cream

s fry the onions in a little oil
s add the fish and some turmeric, cook for 5 minutes
s stir in the sour cream, simmer over low heat

  bonus:
s garnish with fried peppers`,
  ],
]

test.each(RECIPES)('reads a recipe with %s', (_form, marked) => {
  const lines = marked.split('\n').slice(1)
  const text = lines.map((line) => line.slice(2)).join('\n')
  expect(found(text).map(linesOf)).toEqual([expectedLines(lines)])
})

function found(text: string): FoundRecipe[] {
  if (!text.startsWith('<')) {
    return recipesInText({ text, isMarkdown: true }).map(({ recipe }) => recipe)
  }
  const bytes = Buffer.from(text)
  const reading = readFetched({ url: 'https://page.test/', type: 'text/html', bytes })
  return reading.ok ? reading.page.recipes : []
}

const linesOf = ({ title, ingredients, steps }: FoundRecipe) => [
  ...(title === null ? [] : [`t ${title}`]),
  ...ingredients.map(({ text, group }) => `i ${group ? `${group}: ` : ''}${text}`),
  ...steps.map((text) => `s ${text}`),
]

function expectedLines(lines: readonly string[]): string[] {
  const expected: string[] = []
  let group = ''
  for (const line of lines) {
    const kind = line.slice(0, 2)
    const words = withoutMarks(line.slice(2))
    if (kind === 'g ') group = `${words.replace(/^(?:Für d\S+|For the) |:$/g, '')}: `
    else if (kind === '+ ') expected.push(`${expected.pop()} ${words}`)
    else if (kind.trim()) expected.push(`${kind}${kind === 'i ' ? group : ''}${words}`)
  }
  const isStep = (line: string) => line.startsWith('s ')
  return [...expected.filter((line) => !isStep(line)), ...expected.filter(isStep)]
}

/** Removes HTML tags, the sender of a chat message, bullets, numbers, checkboxes and the comma at the end. */
const withoutMarks = (text: string) =>
  text
    .replace(/<[^>]*>|^.* Ada: /g, '')
    .replace(/^[\s>]*(?:(?:#+|\d{1,2}[.)]|\d\ufe0f?\u20e3)\s+|[-▪]\ufe0f?\s*)(?:\[[ x]\]\s+)?/u, '')
    .replace(/^[\s>]+|,$/g, '')
