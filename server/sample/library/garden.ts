/*
 * Describes the garden as one object literal: its own notes, tasks, an event and saved things
 * under holds, and two smaller collections of the same shape under fendles. Nothing runs here, and
 * the type import is erased, so loading the module only builds the object. Time is mostly given as
 * whole days from a day zero that is not set here: daysAgo, stateDaysAgo, detailsReadDaysAgo and
 * doneDaysAgo count back, while day counts forward and goes negative for the past. Entries have no
 * ids and refer to people by repeating the same kind and name. An entry's leading key, note, task,
 * event or kind, tells which sort it is.
 */
import type { SampleFendle } from '../sampleTypes'

/**
 * The order in holds is not by age: the pear note at 18 days stands before the watering can at 21.
 * A task with day -6 was due six days before day zero, one without day has no date, and the repeat
 * value is an iCalendar rule, here every second day from day 0 at 19:00. The first book was saved
 * 500 days ago and marked read 440 days ago, so 60 days lie between. Line breaks and leading
 * spaces inside the backtick texts are part of the text, so indenting them to match the code would
 * change the notes. Without a dollar sign, {site} stays as written.
 */
export const garden: SampleFendle = {
  name: 'Garden',
  icon: '🌱',
  colour: 'fern',
  description: 'Lot 43 on the hill: what grows, what doesn’t, and what to try next.',
  holds: [
    {
      note: 'lot 43',
      daysAgo: 611,
      title: 'Lot 43, how everything works',
      text: `Three years on the waiting list and now it is ours: 112 square metres of couch grass, one crooked shed and a pear tree that nobody can name.

## Water
The tap by the gate is open from the first frost-free week until the board says otherwise. Bring your own hose end, the thread is old. Barrels may be filled in the evening only.

## Shed
Key under the *third* flower pot, not the second. The door wants a kick at the bottom left. Bertil next door has a ladder and lends it to anyone who listens to him for ten minutes.

## Rules worth knowing
- Hedges at most 120 cm towards the path
- No fires, but a barbecue is fine
- Two work days a year. Missing one costs 400 kr, and the coffee is good, so go
- Compost belongs in the frames, not behind them

## What we promised each other
One bed for vegetables, one for flowers, one that belongs to Juno and that nobody tidies.`,
      pictures: [['allotment', 'The shed, the beds and the pear tree']],
      about: [{ kind: 'person', name: 'Bertil' }],
    },
    {
      note: 'seedlings',
      daysAgo: 0,
      title: 'Window sill, week 3',
      text: `The chillies are finally up. Six of eight, and the two missing ones are the expensive ones, of course.

- [x] Turn the trays
- [x] Label the basil before I forget again
- [ ] Pot on the tomatoes when they have real leaves
- [ ] Ask Bertil for his yoghurt cups

Tove watered the cat.`,
      pictures: [['seedlings', 'Trays with seedlings on a window sill']],
      about: [{ kind: 'person', name: 'Bertil' }],
    },
    {
      note: 'tomatoes compared',
      daysAgo: 96,
      title: 'Tomatoes, the honest table',
      text: `| Variety | Fruit | Taste | Again? |
| --- | --- | --- | --- |
| Black Cherry | endless | sweet, a little smoky | yes, two plants |
| Costoluto | 11 | best one for sauce | yes |
| Green Zebra | 23 | sharp | one is enough |
| The free one from the petrol station | 40 | water | no |

Blight came in the last week. Pick everything green **before** the rainy week next time and ripen it in the drawer with an apple.`,
    },
    {
      note: 'compost',
      daysAgo: 43,
      text: `Compost smells of nothing now, which means it works. Two buckets of kitchen, one of leaves, and turn it when I’m angry.`,
    },
    {
      note: 'soil by bed',
      daysAgo: 36,
      title: 'Soil, bed by bed',
      text: `Squeezed a handful from each, as Bertil does.

**By the shed:** a sausage that bends, so clay. Sand and patience
**In the middle:** crumbs, smells of forest. Leave it alone
**By the fence:** falls apart at once. Everything from the compost goes here`,
    },
    {
      note: 'bertil on pears',
      daysAgo: 18,
      text: `Bertil says the pear is a **Gråpäron**, “older than the fence and better than me”. Prune it like an umbrella that is being closed, he says. I nodded.`,
      about: [{ kind: 'person', name: 'Bertil' }],
    },
    {
      note: 'watering can',
      daysAgo: 21,
      text: `For when the green one finally splits: {site}/watering-can.html`,
      about: [
        {
          kind: 'product',
          name: 'Watering can, 9 litres',
          detailsReadDaysAgo: 21,
          picture: 'product-watering-can',
          attributes: {
            brand: 'Källa',
            model: 'K9',
            merchant: 'Haga Garden Supplies',
            price: { amount: 45, currency: 'EUR' },
            availability: 'in_stock',
            variants: ['Zinc'],
            productUrl: '{site}/watering-can.html',
          },
        },
      ],
    },
    { task: 'Order seed potatoes', day: 5 },
    { task: 'Return Bertil’s ladder', day: -6 },
    { task: 'Water the seedlings', day: 0, time: '19:00', repeat: 'FREQ=DAILY;INTERVAL=2' },
    { task: 'Oil the garden tools' },
    { task: 'Pay the allotment fee', doneDaysAgo: 4 },
    { event: 'Work day at the allotments', day: 17, from: '10:00', to: '14:00' },
    {
      kind: 'place',
      name: 'Göteborgs botaniska trädgård',
      state: 'visited',
      lat: 57.6823,
      lng: 11.9506,
      formattedAddress: 'Carl Skottsbergs gata 22A, Göteborg',
    },
    {
      kind: 'book',
      name: 'The Patient Garden',
      daysAgo: 500,
      state: 'read',
      stateDaysAgo: 440,
      picture: 'cover-garden',
      attributes: {
        authors: ['Cecily Marsh'],
        publishedAt: '1970',
        pageCount: 312,
        genres: ['Gardening'],
        description:
          'Month by month through one garden, with all the plants that died and who was to blame.',
      },
    },
    {
      kind: 'book',
      name: 'Soil, Mostly',
      daysAgo: 60,
      state: 'reading',
      stateDaysAgo: 8,
      picture: 'cover-soil',
      attributes: {
        authors: ['Greta Lindmark'],
        publishedAt: '2016',
        pageCount: 268,
        genres: ['Gardening', 'Science'],
        progress: { page: 24 },
      },
    },
    {
      kind: 'product',
      name: 'Copper hand trowel',
      daysAgo: 28,
      state: 'considering',
      detailsReadDaysAgo: 28,
      picture: 'product-trowel',
      pageText: 'Cast in one piece. It doesn’t rust, and slugs are said to dislike it.',
      newPrice: 420,
      attributes: {
        brand: 'Källa',
        merchant: 'Haga Garden Supplies',
        price: { amount: 390, currency: 'SEK' },
        availability: 'in_stock',
        productUrl: '{site}/haga-garden/trowel',
      },
    },
    {
      kind: 'website',
      name: 'Lot & Leaf',
      daysAgo: 130,
      state: 'visited',
      stateDaysAgo: 14,
      detailsReadDaysAgo: 14,
      picture: 'site-lot-and-leaf',
      icon: 'icon-leaf',
      attributes: {
        url: '{site}/lot-and-leaf',
        siteName: 'Lot & Leaf',
        description: 'What to do on an allotment this week, written from a folding chair',
      },
    },
  ],
  fendles: [
    {
      name: 'Seeds',
      colour: 'moss',
      holds: [
        {
          note: 'seed box',
          daysAgo: 31,
          title: 'What is in the seed box',
          text: `Sorted on the kitchen floor while it rained.

**Good for another year:** peas, broad beans, mangold, dill, all the lettuces, calendula
**Throw away:** parsnip (they only live one winter), the leek from 2019
**Mystery envelope:** “blue, from Mamma”

- [ ] Swap the extra peas at the seed exchange
- [ ] Buy: parsnip, sweet peas, something tall for the fence`,
        },
        {
          note: 'sowing calendar',
          daysAgo: 74,
          title: 'Sowing, counted back from the last frost',
          text: `10 weeks: chilli, celeriac
8 weeks: tomatoes, basil
6 weeks: cabbages, sweet peas
4 weeks: squash. *One* squash. We are four people.
0 weeks: beans, straight into the bed, and again two weeks later when the snails have eaten them`,
        },
        { event: 'Seed exchange at the library', day: 9, from: '11:00', to: '15:00' },
        {
          note: 'old orchard names',
          daysAgo: 512,
          text: `{site}/old-orchard-names.html`,
          page: {
            kind: 'website',
            name: 'Old Orchard Names',
            detailsReadDaysAgo: 512,
            attributes: {
              url: '{site}/old-orchard-names.html',
              siteName: 'Old Orchard Names',
              description: 'Pears and apples that only grandmothers can name',
              unavailable: true,
            },
          },
        },
      ],
    },
    {
      name: 'Juno’s bed',
      colour: 'jade',
      holds: [
        {
          note: 'juno plan',
          daysAgo: 12,
          text: `Juno dictated the plan for her bed:

1. Sunflowers so high that Pappa looks small
2. Strawberries but only for children
3. A hotel for beetles (with a lift)
4. Nothing from the supermarket`,
          pictures: [['drawing', 'A child’s drawing of a house, a sun and a cat']],
        },
      ],
    },
  ],
}
