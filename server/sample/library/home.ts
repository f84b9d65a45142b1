import type { SampleFendle } from '../sampleTypes'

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
    },
    { task: 'Put name tags on the bikes', day: 7 },
    { task: 'Change the light in the stairway', day: -13 },
    { task: 'Read the electricity meter', day: 9, repeat: 'FREQ=MONTHLY;INTERVAL=1' },
    { task: 'Draw something for the yard' },
    { task: 'Take the glass to recycling', doneDaysAgo: 2 },
    { event: 'House meeting', day: -20, from: '18:00', to: '19:30', venue: 'The laundry room' },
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
          state: 'considering',
          attributes: { price: { amount: 6900, currency: 'SEK' } },
        },
        {
          kind: 'product',
          name: 'Linseed oil paint, moss green',
          attributes: { price: { amount: 640, currency: 'SEK' } },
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
        },
        { task: 'Cancel the old insurance', day: 14 },
        { task: 'Pay the dentist’s bill', day: -4 },
      ],
    },
  ],
}
