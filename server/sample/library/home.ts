/*
 * Holds the household as one nested literal, with general notes, tasks and events at the top and
 * two collections below it, one for the kitchen and one for paperwork. Things that are owned hang
 * on a note through about and carry no daysAgo of their own, while the kitchen products stand
 * directly in holds and do. Day offsets move with day zero, but warrantyUntil is a fixed calendar
 * date and does not, so the time left on a warranty depends on which day is taken as zero.
 * Checkbox lines inside a text are plain characters, separate from the task entries beside them.
 */
import type { SampleFendle } from '../sampleTypes'

/**
 * The two directions of counting meet in the house meeting: its event has day -20 and its note has
 * daysAgo 20, which is the same day, so moving one means moving the other. An event may lack day,
 * from and to, as the crayfish party does. The dishwasher's details were read 71 days ago and its
 * note is 66 days old, so the reading came five days earlier; for the paint it is the reverse,
 * saved 7 days ago and read on day 0. The worktop has a price of 6900 and a newPrice of 6490, a
 * drop of 410, and newPrice carries no currency itself.
 */
export const home: SampleFendle = {
  name: 'Home',
  icon: '🏠',
  colour: 'copper',
  holds: [
    {
      note: 'wifi and other numbers',
      daysAgo: 402,
      title: 'Where things are',
      text: `Fuse box: behind the coats. The third one is the kitchen, whatever the label says
Water main: under the sink, turn it *towards* the window
Spare light bulbs: the hat box
Manuals: nobody knows
The good scissors: back where they belong, please`,
    },
    {
      note: 'bike service',
      daysAgo: 45,
      text: `Cargo bike: new brake pads front, chain at 60 %. The brake on the left squeaks when it rains, which the mechanic calls “character”.`,
    },
    {
      note: 'house meeting',
      daysAgo: 20,
      title: 'House meeting, the short version',
      text: `1. The roof is fine for five more years
2. The laundry room gets a second dryer. Applause
3. Bicycles without a name tag will be given away at the end of the month
4. Bertil’s cousin (!) lives on the fourth floor
5. The yard: I said “I could draw something”. I said it out loud`,
      about: [{ kind: 'person', name: 'Bertil' }],
    },
    {
      note: 'dishwasher came',
      daysAgo: 66,
      title: 'The dishwasher is in',
      text: `Installed in forty minutes by a man who didn’t take off his hat. He says: salt first, then the long programme once without anything in it.

Warranty and manual are here and *not* in a drawer, for once.`,
      files: ['dishwasher-manual.pdf'],
      about: [
        {
          kind: 'product',
          name: 'Dishwasher Tyst 45',
          state: 'owned',
          detailsReadDaysAgo: 71,
          picture: 'product-dishwasher',
          attributes: {
            brand: 'Norrbo',
            model: 'T45-S',
            merchant: 'Kvarnbergs',
            price: { amount: 6490, currency: 'SEK' },
            availability: 'in_stock',
            variants: ['White, 45 cm'],
            warrantyUntil: '2029-10-19',
            serialNumber: 'NB45-207 6613',
          },
        },
      ],
    },
    {
      note: 'cargo bike papers',
      daysAgo: 390,
      title: 'Cargo bike, all the numbers',
      text: `For the insurance, and for the day when somebody asks.

Frame number is under the crate, next to Juno’s sticker. Spare key: hat box, with the light bulbs.`,
      about: [
        {
          kind: 'product',
          name: 'Cargo bike Lasse',
          state: 'owned',
          picture: 'product-cargo-bike',
          attributes: {
            brand: 'Tallinge',
            model: 'Lasse 2',
            price: { amount: 31900, currency: 'SEK' },
            merchant: 'Hjulet in Majorna',
            warrantyUntil: '2027-03-01',
            serialNumber: 'TL2 88 0419',
          },
        },
        {
          kind: 'product',
          name: 'Rain cover for two children',
          state: 'owned',
          attributes: { brand: 'Tallinge', price: { amount: 1450, currency: 'SEK' } },
        },
      ],
    },
    { task: 'Put name tags on the bikes', day: 7 },
    { task: 'Change the light in the stairway', day: -13 },
    { task: 'Read the electricity meter', day: 9, repeat: 'FREQ=MONTHLY;INTERVAL=1' },
    { task: 'Draw something for the yard' },
    { task: 'Take the glass to recycling', doneDaysAgo: 2 },
    { event: 'House meeting', day: -20, from: '18:00', to: '19:30', venue: 'The laundry room' },
    { event: 'Yard meeting', day: 6, from: '18:30', to: '19:30', venue: 'The laundry room' },
    { event: 'Crayfish party in the yard' },
    { event: 'Chimney sweep', day: 5, from: '08:00', to: '12:00' },
  ],
  fendles: [
    {
      name: 'New kitchen',
      colour: 'ochre',
      holds: [
        {
          note: 'kitchen wishes',
          daysAgo: 29,
          title: 'What the kitchen has to do',
          text: `Not how it looks. What it has to *do*:

- Two people cook without dancing
- One child does homework, one builds a tower, and neither is in the way of the oven
- Bread rises somewhere warm
- Nothing on top of the cupboards, because nothing fits there

**Money:** 85 000, and 10 000 that we don’t talk about`,
          pictures: [['floor-plan', 'A floor plan of a kitchen']],
        },
        {
          note: 'colours',
          daysAgo: 7,
          title: 'Green or green',
          text: `Painted four squares on the wall and looked at them for a week.

Morning: the second one. Evening: the third. Elias: “Aren’t they the same?”

- [x] Samples
- [ ] Decide by Sunday
- [ ] Paint for two coats, 14 m²`,
          pictures: [['swatches', 'Four squares of green paint on a wall']],
        },
        {
          note: 'carpenter',
          daysAgo: 16,
          text: `The carpenter can start in seven weeks. Oak top, oiled and not varnished, 38 mm. He’ll reuse the old doors for the pantry, which I didn’t dare to ask.`,
        },
        { task: 'Decide on the green', day: 3 },
        { task: 'Measure the window niche again', day: 1, time: '17:30' },
        { event: 'Carpenter comes to measure', day: 2, from: '07:30', to: '08:15' },
        {
          kind: 'product',
          name: 'Oak worktop, 38 mm',
          daysAgo: 18,
          state: 'considering',
          detailsReadDaysAgo: 18,
          picture: 'product-worktop',
          pageText: 'Solid oak from one forest, glued in wide staves and oiled twice.',
          newPrice: 6490,
          attributes: {
            brand: 'Ekelund & Daughter',
            merchant: 'Timberyard Ekelund',
            price: { amount: 6900, currency: 'SEK' },
            availability: 'in_stock',
            variants: ['200 × 62 cm', '250 × 62 cm', '300 × 62 cm'],
            productUrl: '{site}/timberyard/worktop',
          },
        },
        {
          kind: 'product',
          name: 'Linseed oil paint, moss green',
          daysAgo: 7,
          detailsReadDaysAgo: 0,
          picture: 'product-paint',
          pageText: 'Boiled linseed oil and pigment, and nothing that has to be explained.',
          attributes: {
            brand: 'Gammelfärg',
            merchant: 'The Paint Cellar',
            price: { amount: 640, currency: 'SEK' },
            availability: 'limited',
            variants: ['1 litre', '3 litres'],
            productUrl: '{site}/paint-cellar/moss-green',
          },
        },
        {
          kind: 'product',
          name: 'Pendant lamp, enamel',
          daysAgo: 35,
          detailsReadDaysAgo: 35,
          picture: 'product-lamp',
          attributes: {
            brand: 'Havre',
            merchant: 'Kvarnbergs',
            price: { amount: 1190, currency: 'SEK' },
            availability: 'out_of_stock',
          },
        },
      ],
    },
    {
      name: 'Bills and papers',
      colour: 'azure',
      holds: [
        {
          note: 'insurance',
          daysAgo: 58,
          title: 'Insurance, finally compared',
          text: `| | Now | Other one |
| --- | --- | --- |
| A year | 3 480 kr | 2 910 kr |
| Bikes | up to 10 000 | up to 25 000 |
| Allotment shed | no | yes |
| Waiting on the phone | 40 min | 4 min |

Change before it renews itself.`,
          files: ['insurance-offer.pdf', 'insurance-compared.csv'],
        },
        { task: 'Cancel the old insurance', day: 14 },
        { task: 'Pay the dentist’s bill', day: -4 },
      ],
    },
  ],
}
