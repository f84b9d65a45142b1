/*
 * Sample content for one top-level collection, written as a single constant with almost no logic.
 * Entries in `holds` are told apart by the key they carry: `note`, `task`, or a bare `kind` such
 * as a book or place. A note can also bring things along through `about` or `page`. The imported
 * `recipes` are spread into the middle of the same list, so they sit beside the handwritten
 * entries, and two nested collections follow in `fendles`. Ages and due days are offsets in days
 * rather than dates, while `publishedAt` stays a fixed date or year.
 */
import type { SampleFendle } from '../sampleTypes'
import { recipes } from './recipes'

/**
 * The `note` strings are more than labels: the text of a note in travel.ts contains `{note rye
 * loaf}`, which matches the rye note below, so change both together. Backtick texts start at the
 * left edge because their line breaks and leading spaces are part of the string. `{site}` has no
 * dollar sign, so JavaScript leaves it in the text. Where both ages exist, `stateDaysAgo` is not
 * above `daysAgo`: the bread article was saved 39 days ago and read 36 days ago, three days later.
 * The bun recipe repeats its card's amounts in `attributes`, so edit both.
 */
export const kitchen: SampleFendle = {
  name: 'Kitchen',
  icon: '🍲',
  colour: 'vermillion',
  holds: [
    {
      note: 'shopping',
      daysAgo: 0,
      title: 'Shopping',
      pinned: true,
      text: `## Market
- [x] Leeks
- [ ] Lemons, 4
- [ ] Something green that Tove eats
- [ ] Fish for Friday

## Supermarket
- [x] Oat milk
- [ ] Rye flour, the coarse one
- [ ] Yoghurt
- [ ] Dishwasher salt (really this time)`,
    },
    {
      note: 'red lentil soup',
      daysAgo: 27,
      title: 'Red lentil soup that everyone eats',
      text: `Twenty-five minutes, one pot, and no complaints at the table. It thickens overnight; thin it with water, not stock.

## Ingredients (serves 4)
- 300 g red lentils
- 2 onions
- 3 carrots
- 2 tsp cumin
- 1 tbsp tomato purée
- 1.2 l vegetable stock
- 1 lemon
- 1 dl yoghurt

## Steps
1. Chop the onions and carrots and soften them in olive oil for 8 minutes.
2. Stir in the cumin and the tomato purée for one minute, until it smells like a holiday.
3. Add lentils and stock and simmer for 15 minutes.
4. Blend half of it. Lemon juice, salt, a spoon of yoghurt on top.`,
      pictures: [['soup', 'A bowl of orange soup with yoghurt and herbs']],
      about: [
        {
          kind: 'recipe',
          name: 'Red lentil soup',
          state: 'made',
        },
      ],
    },
    {
      note: 'muhammara',
      daysAgo: 51,
      title: 'Samira’s muhammara · محمرة',
      text: `From Samira on the second floor, written down while she cooked, because “you just feel it” is not an amount.

## Ingredients (serves 6)
- 4 red peppers, roasted until black
- 120 g walnuts
- 1 slice of old bread
- 2 tbsp pomegranate molasses
- 1 tsp Aleppo pepper
- olive oil

## Steps
1. Peel the peppers and let them drip.
2. Pound everything together, walnuts last, and never quite smooth.
3. Wait an hour. This is the step people skip.

She wrote the name for me: **محمرة**, and under it: بالهنا والشفا`,
      about: [
        { kind: 'person', name: 'Samira' },
        {
          kind: 'recipe',
          name: 'Muhammara',
        },
      ],
    },
    {
      note: 'week plan',
      daysAgo: 1,
      title: 'This week’s dinners',
      text: `Lentil soup (double, freeze half)
Pasta with whatever is green
Fish, potatoes, the dill from the freezer
Pancakes, because Elias is away
Leftovers with a fried egg on top and a nice name`,
    },
    {
      note: 'flat soup',
      daysAgo: 24,
      title: 'Soup in the freezer',
      text: `Freeze soup flat, in bags, like letters. It thaws in ten minutes and the drawer looks tidy.`,
    },
    {
      note: 'knives',
      daysAgo: 133,
      text: `Knife sharpening: 15° on each side, start with the 1000 stone, and stop when it shaves the paper. The man in Haga does it for 60 kr a knife and tells you about his boat.`,
    },
    {
      note: 'bread goes quiet',
      daysAgo: 39,
      text: `{site}/why-bread-goes-quiet.html`,
      page: {
        kind: 'article_paper',
        name: 'Why bread goes quiet',
        state: 'read',
        stateDaysAgo: 36,
        detailsReadDaysAgo: 39,
        attributes: {
          subtype: 'article',
          publisher: 'Common Ground',
          authors: ['Ingrid Aas'],
          publishedAt: '2026-10-02',
          readingMinutes: 1,
          sourceUrl: '{site}/why-bread-goes-quiet.html',
        },
      },
    },
    ...recipes,
    { task: 'Descale the kettle' },
    {
      kind: 'book',
      name: 'The Bread Book of Hallow Street',
      daysAgo: 155,
      detailsReadDaysAgo: 155,
      picture: 'cover-bread',
      attributes: {
        authors: ['Nell Hathaway'],
        publishedAt: '2009',
        pageCount: 240,
        publisher: 'Saltspoon',
        genres: ['Cooking'],
        description:
          'Forty loaves from one street: what the neighbours baked, and what they said while it rose.',
      },
    },
    { task: 'Defrost the soup', day: 0 },
    {
      kind: 'place',
      name: 'Feskekörka',
      state: 'visited',
      lat: 57.7009,
      lng: 11.9576,
      formattedAddress: 'Fisktorget 4, Göteborg',
    },
    {
      kind: 'place',
      name: 'Stora Saluhallen',
      lat: 57.7042,
      lng: 11.968,
      formattedAddress: 'Kungstorget, Göteborg',
    },
  ],
  fendles: [
    {
      name: 'Bread',
      colour: 'copper',
      holds: [
        {
          note: 'rye loaf',
          daysAgo: 8,
          title: 'Everyday rye, take 9',
          text: `The one. Do not change anything any more.

## Ingredients (makes 16 slices)
- 200 g active rye starter
- 350 g coarse rye flour
- 150 g wheat flour
- 420 g water
- 11 g salt
- a handful of sunflower seeds

## Steps
1. Mix everything with a wet hand. It is mortar, not dough.
2. Into the buttered tin, smooth the top, seeds on it.
3. Let it rise until the first cracks show: 3 to 4 hours.
4. 250° for 15 minutes, then 200° for 45.
5. Wrap it in a towel and **do not cut it before tomorrow**.

Take 8 was too wet, take 7 was a doorstop.`,
          pictures: [['loaf', 'A dark loaf of bread on a board']],
          about: [
            {
              kind: 'recipe',
              name: 'Everyday rye bread',
              state: 'made',
            },
          ],
        },
        {
          note: 'starter',
          daysAgo: 166,
          text: `The starter’s name is Gunnar. He eats 50 g of rye and 50 g of water every Thursday, lives on the second shelf, and forgives everything except the oven with the light on.`,
        },
        { task: 'Feed Gunnar', day: 1, repeat: 'FREQ=WEEKLY;INTERVAL=1' },
        {
          kind: 'product',
          name: 'Proofing basket, 1 kg',
          daysAgo: 210,
          state: 'owned',
          stateDaysAgo: 203,
          picture: 'product-basket',
          attributes: { brand: 'Korgmakarn', price: { amount: 240, currency: 'SEK' } },
        },
      ],
    },
    {
      name: 'Mormor’s cards',
      colour: 'ochre',
      description: 'Recipes from the tin box, in her own words.',
      holds: [
        {
          note: 'cinnamon buns',
          daysAgo: 240,
          title: 'Mormors kanelbullar',
          text: `Avskrivet från kortet, med fläckar och allt.

5 dl mjölk, 50 g jäst, 1 dl socker, 150 g smör, 1 tsk kardemumma (”nystött, annars får det vara”), ungefär 13 dl mjöl.

Fyllning: smör, socker, kanel. *Mer än du tror.*

Jäs 40 minuter. Kavla, rulla, skär. Jäs igen medan du ringer någon. 225 grader i 8 minuter.

På baksidan: ”Till Nora, när hon blir stor nog att nå bänken.”`,
          pictures: [['recipe-card', 'A recipe card written by hand']],
          about: [
            {
              kind: 'recipe',
              name: 'Kanelbullar',
              state: 'made',
              attributes: {
                servings: 40,
                ingredients: [
                  { text: 'mjölk', qty: 5, unit: 'dl' },
                  { text: 'jäst', qty: 50, unit: 'g' },
                  { text: 'socker', qty: 1, unit: 'dl' },
                  { text: 'smör', qty: 150, unit: 'g' },
                  { text: 'kardemumma', qty: 1, unit: 'tsk' },
                  { text: 'mjöl', qty: 13, unit: 'dl' },
                ],
                steps: [
                  'Jäs degen 40 minuter.',
                  'Kavla, bred på fyllningen, rulla och skär.',
                  'Jäs igen.',
                  'Grädda i 225 grader i 8 minuter.',
                ],
              },
            },
          ],
        },
        {
          note: 'pea soup',
          daysAgo: 239,
          text: `Ärtsoppa: blötlägg ärterna på onsdagen, koka på torsdagen, ångra ingenting på fredagen.`,
        },
      ],
    },
  ],
}
