import { pluralizeIngredient } from '../recipes/amounts/countedUnits'
import {
  findNameAtEnd,
  nameBefore,
  onlyDescribes,
  plainName,
} from '../recipes/amounts/findNameAtEnd'
import { readAmount } from '../recipes/amounts/readAmount'

/** In the order in which people pass them in a shop. */
const AISLES = {
  Produce: `
    apple, apricot, artichoke, asparagus, aubergine, avocado, baby corn, banana, basil, bean sprout,
    beetroot, beet, bell pepper, red pepper, green pepper, yellow pepper, orange pepper, romano pepper,
    berry, blackberry, blueberry, bok choy, broccoli, brussels sprout, cabbage, carrot, cauliflower,
    celeriac, celery, celery rib, chard, cherry, chicory, chilli pepper, chili pepper, chilli, chillies, chili, chilies,
    chive, clementine, coriander, cilantro, corn on the cob, courgette, cranberry, cress, cucumber, dill,
    eggplant, endive, fennel, fennel bulb, fig, fruit, garlic, garlic bulb, garlic clove, ginger, grape, grapefruit,
    green bean, runner bean, herb, jalapeño, kale, kiwi, leek, lemon, lemongrass, lettuce, lime,
    lemon juice, lemon zest, lime juice, mandarin, mango, marjoram, melon, mint, mushroom, nectarine, okra,
    onion, orange, pak choi, papaya, parsley, parsnip, peach, pear, pea shoot, persimmon, pineapple, plum,
    pomegranate, potato, pumpkin, quince, radish, raspberry, rhubarb, rocket, arugula, rosemary, sage,
    salad, satsuma, savoy, scallion, shallot, spinach, squash, strawberry, snap pea, plant, swede,
    sweetcorn, corn cob, tarragon, thyme, tomato, turnip, vegetable, watercress, watermelon, yam, zucchini,
    flower, tulip`,
  Bakery: `
    bagel, baguette, bread, bread stick, breadstick, brioche, bun, cake, cheesecake, ciabatta, crispbread,
    croissant, crumpet, doughnut, flatbread, focaccia, loaf, muffin, naan, pitta, pita, roll, scone,
    sourdough, toast, tortilla, wrap, pastry`,
  'Meat and fish': `
    anchovy, bacon, beef, bratwurst, brisket, burger, hamburger, chicken, chicken breast, chicken thigh,
    chicken leg, chicken wing, chop, chorizo, clam, cod, crab, crab stick, duck, fish, fish cake, gammon,
    haddock, halibut, ham, herring, lamb, lobster, mackerel, meat, meatball, mince, mussel, oyster,
    pancetta, pepperoni, pork, pork belly, pork loin, prawn, prosciutto, rib, salami, salmon, sardine,
    sausage, scallop, sea bass, shoulder, shrimp, sirloin, squid, steak, trout, turkey, veal, venison`,
  'Dairy and eggs': `
    brie, burrata, butter, buttermilk, camembert, cheddar, cheese, cream, crème fraîche, curd, custard, egg,
    egg white, egg yolk, feta, ghee, gouda, gruyère, halloumi, hummus, houmous, kefir, margarine,
    mascarpone, milk, mozzarella, oat drink, paneer, parmesan, parmigiano, parmigiano reggiano, pecorino,
    quark, ricotta, skyr, tempeh, tofu, yoghurt, yogurt, fresh pasta, fresh yeast`,
  'Pasta, rice and tins': `
    barley, bean, borlotti, bulgur, cannellini, cereal, chickpea, chopped tomato, crushed tomato,
    diced tomato, coconut milk, coconut cream, condensed milk, evaporated milk, cornflake, corn flake,
    couscous, farro, freekeh, gnocchi, granola, lasagne, lasagne sheet, lentil, linguine, macaroni,
    muesli, noodle, oat, oatmeal, olive, orzo, passata, pasta, pea, penne, peeled tomato, pesto, pickle,
    gherkin, caper, polenta, porridge, quinoa, rice, rigatoni, sauerkraut, semolina, soup, spaghetti,
    stock, broth, dried mushroom, dried tomato, tagliatelle, tin, tinned tomato, canned tomato, tomato paste,
    tomato purée, tuna, vermicelli, wonton wrapper, dumpling wrapper`,
  Baking: `
    almond, almond extract, baking paper, baking powder, baking soda, bicarbonate of soda, breadcrumb,
    cake mix, cashew, chocolate chip, cocoa, cocoa powder, coconut, cornflour, cornstarch, dried apple,
    dried apricot, dried cherry, dried cranberry, dried fig, dried fruit, dried mango, currant, date,
    dark chocolate, baking chocolate, flaxseed, flour,
    food colouring, gelatine, greaseproof paper, hazelnut, linseed, macadamia, marzipan, nut, peanut, pecan,
    pistachio, prune, raisin, seed, sesame, starch, sugar, sultana, vanilla, vanilla extract, vanilla paste,
    vanilla pod, walnut, yeast`,
  'Oils, sauces and spices': `
    allspice, agave, balsamic, bay leaf, cardamom, cayenne, chilli flake, chili flake, chilli powder,
    chili powder, chutney, cinnamon, clove, coriander seed, crushed red pepper, cumin, cumin seed,
    curry, curry paste, curry powder, dressing, fennel seed, garam masala, garlic powder, gochujang,
    harissa, honey, jam, ketchup, lard, marmalade, marmite, mayonnaise, mayo, mirin, miso, miso paste,
    molasses, mustard, mustard seed, nutella, nutmeg, oil, onion powder, oregano, paprika, peanut butter,
    almond butter, pepper, red pepper flake, peppercorn, relish, saffron, salsa, salt, sauce, spice,
    spread, sriracha, star anise, sumac, syrup, tabasco, tahini, tamari, teriyaki, treacle, turmeric,
    salz, pfeffer, sel, poivre, vinegar, wasabi, za’atar`,
  'Snacks and sweets': `
    biscuit, candy, chip, chocolate, chocolate bar, granola bar, protein bar, cookie, jelly bean, jerky,
    cracker, crisp, gum, liquorice, nacho, popcorn, pretzel, rice cake, snack, sweet, toffee`,
  Drinks: `
    beer, champagne, cider, coffee, coffee bean, cola, cordial, espresso, gin, ginger ale, juice, lemonade,
    port, prosecco, rum, sherry, soda, tea, tea bag, teabag, tonic, vodka, water, whisky, wine`,
  Frozen: `
    fish finger, ice, ice cream, ice lolly, nugget, oven chip, pizza, puff pastry, filo pastry, sorbet`,
  'Home and care': `
    foil, baby food, baby formula, baby oil, bag, bandage, battery, bin liner, bleach, body lotion, bulb,
    candle, card, cat food, cat litter, cat treat, coffee filter, cough syrup, cleaner, cleaning spray,
    cling film, conditioner, cotton bud, deodorant, detergent, dishwasher tablet, dog biscuit, dog food,
    dog treat, engine oil, face cream, fabric softener, floss, hand cream, kitchen paper, kitchen roll,
    kitchen towel, lighter, loo roll, match, medicine, mouthwash, nappy, diaper, napkin, pad, paper towel,
    paracetamol, ibuprofen, plaster, razor, razor blade, sanitary towel, shampoo, shaving cream,
    shaving foam, shower gel, soap, sponge, sun cream, sunscreen, tampon, tea towel, tissue, toilet paper,
    toilet roll, toothbrush, toothpaste, vitamin, washing powder, wrapping paper, washing up liquid, wipe`,
}

export type Aisle = { name: string; position: number }

export const usualAisles: readonly (Aisle & { goods: string[] })[] = Object.entries(AISLES).map(
  ([name, goods], index) => ({ name, position: index + 1, goods: goods.trim().split(/,\s+/) }),
)

const aisleOf = new Map<string, Aisle>(
  usualAisles.flatMap(({ goods, ...aisle }) =>
    goods
      .flatMap((good) => [good, good.replace(/y$/, 'ies')])
      .map((good) => [plainName(good), aisle]),
  ),
)

const aisleCalled = (wanted: keyof typeof AISLES): Aisle | null =>
  usualAisles.find(({ name }) => name === wanted) ?? null
const TINS = aisleCalled('Pasta, rice and tins')
const FROZEN = aisleCalled('Frozen')
const SPICES = aisleCalled('Oils, sauces and spices')

/** Only this much of a text is searched for a name. */
const MAX_NAME_LENGTH = 200

/** Null if no word is recognized. */
export function usualAisle({ name, unit }: { name: string; unit: string | null }): Aisle | null {
  if (/^frozen\s/i.test(name)) return FROZEN
  if (/^(?:canned|tinned)\s/i.test(name)) return TINS
  // "Pepper" is a spice, but "peppers" are vegetables.
  const food = name.slice(0, MAX_NAME_LENGTH).replace(/\bpeppers\b/i, 'bell pepper')
  const aisle = findNameAtEnd(food, aisleOf)?.named ?? null
  // "Dried thyme" and "ground ginger" aren't next to the fresh ones.
  if (aisle?.name === 'Produce' && /^(?:dried|ground)\s/i.test(name)) return SPICES
  const isFreshOrUnknown = !aisle || aisle.name === 'Produce' || aisle.name === 'Meat and fish'
  return isFreshOrUnknown && /^(?:can|tin|jar|dose|boîte)s?$/i.test(unit ?? '') ? TINS : aisle
}

/** Where the name ends and a remark begins. */
const REMARK = /[,;(]|\s(?:for|to)\s/i

/** "Onions + 3 carrots", "flour plus 50 g", "juice of 1 lemon" */
const OTHER_AMOUNT = /(?:\+|\b(?:plus|and|or|of|von|de)\b)\s*[\d\p{No}]/iu

/**
 * Whether the name says more than what to buy, as in "milk for Anna" and "lemon; 2 limes". In a line that combines
 * several ingredients, this would get lost.
 */
export function hasRemark(name: string): boolean {
  const remark = name.search(REMARK)
  return OTHER_AMOUNT.test(name) || (remark !== -1 && !onlyDescribes(name.slice(remark)))
}

/**
 * Removes amounts in brackets, as in "chicken breasts (about 600 g)". In a line that combines several ingredients, they
 * would be wrong.
 */
export function withoutMeasures(name: string): string {
  return name
    .replace(/(?<!\s)\s*\(([^()]*)\)/g, (bracket, words: string) => {
      const rest = readAmount(`${words} .`)?.rest.replace(/[\s.]+$/, '')
      return rest !== undefined && onlyDescribes(rest) ? '' : bracket
    })
    .trim()
}

export const SIZE = /^(?:(?:large|lg|medium|med|md|small|sm|big)(?:-\S+)?(?:\s+|$))+/i

/**
 * The name without sizes and remarks, so that "Large onions, sliced" and "onion" count as the same thing to buy. So do
 * "fresh parsley" and "parsley". Words such as "ground" stay, because ground beef can't replace beef.
 */
export function nameToBuy(name: string): string {
  const food = nameBefore(name.slice(0, MAX_NAME_LENGTH), REMARK)
  const words = plainName(pluralizeIngredient(food, 1))
    .split(' ')
    .filter((word) => !SIZE.test(word))
  if (words[0] === 'fresh' && usualAisle({ name: food, unit: null })?.name === 'Produce')
    words.shift()
  return words.join(' ') || name.trim().toLocaleLowerCase()
}
