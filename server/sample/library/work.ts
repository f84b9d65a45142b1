import type { SampleFendle } from '../sampleTypes'

export const work: SampleFendle = {
  name: 'Work',
  icon: '💼',
  colour: 'azure',
  holds: [
    {
      note: 'monday list',
      daysAgo: 0,
      title: 'This week, no excuses',
      text: `- [x] Send the lab report to Farid
- [x] Book the room for the jury
- [ ] Answer the municipality about the drains
- [ ] Hours. All of them. Since last month.`,
    },
    {
      note: 'studio meeting',
      daysAgo: 2,
      title: 'Studio meeting',
      text: `**There:** Farid, Lovisa, Petter, me

- The school yard in Mölndal is ours! Start in six weeks
- Lovisa takes the lighting, I take the planting and the puddles
- Petter wants one shared material library instead of five secret ones. Everyone agreed, nobody volunteered
- Holiday list hangs in the kitchen

> “A park is finished when the first person eats lunch in it.” (Farid, about the budget)`,
      about: [
        { kind: 'person', name: 'Farid' },
        { kind: 'person', name: 'Lovisa' },
        { kind: 'person', name: 'Petter' },
      ],
    },
    {
      note: 'feedback for lovisa',
      daysAgo: 15,
      text: `For the talk with Lovisa: her sections are the best in the house. She should present them herself. Ask what she’d like to learn, and then really give her the hours for it.`,
      about: [{ kind: 'person', name: 'Lovisa' }],
    },
    { task: 'Send the invoice for the school yard', day: -2 },
    { task: 'Call the nursery about the birches', day: 0, time: '10:30' },
    { task: 'Prepare slides for the jury', day: 2 },
    { task: 'Ask Petter for the drainage drawings', day: 1 },
    { task: 'Renew the drawing licence', day: 34 },
    { task: 'Write to the lab', doneDaysAgo: 0 },
    {
      event: 'Studio meeting',
      day: -26,
      from: '09:00',
      to: '10:00',
      repeat: 'FREQ=WEEKLY',
      venue: 'The big table',
    },
    { event: 'Fair for garden builders', day: -15, days: 2 },
    { event: 'Talk on city trees', day: 6, from: '18:30', to: '20:00', venue: 'Röda sten' },
    { event: 'Farewell party for Petter', day: 4, from: '20:00', to: '01:00' },
    { event: 'Lunch with Farid', day: 1, from: '12:00', to: '13:00', venue: 'Haga' },
  ],
  fendles: [
    {
      name: 'Harbour park',
      colour: 'viridian',
      description: 'From gravel and cranes to a park with wet feet. Opens in two summers.',
      holds: [
        {
          note: 'planting plan',
          daysAgo: 5,
          title: 'Planting plan, second round',
          pinned: true,
          text: `The wind decides everything here. First a belt that breaks it, then the soft things behind.

## West edge
Sea buckthorn, blackthorn and alder, three rows, planted small. They look like nothing for two years and like a coast after five. Tell the jury this *before* they see the picture.

## The three basins
| Basin | Depth | Holds water | Plants |
| --- | --- | --- | --- |
| North | 40 cm | 1–2 days | purple loosestrife, iris, sedge |
| Middle | 25 cm | some hours | meadowsweet, ragged robin |
| South | 10 cm | a children’s puddle | grass that can take it |

## The long meadow
Thin soil on purpose: crushed concrete from the old quay, 15 cm of sand, almost no humus. ==No fertiliser, ever.== Mow once, late, and carry the hay away.

## Still open
- [x] Salt tolerance of the alders
- [x] Talk to the crane people about the foundations
- [ ] Who mows? Write it into the contract, or it will be a lawn in three years
- [ ] Benches: south side, out of the wind, wide enough to lie on
- [ ] One tree that is far too big for the place

References: [rain gardens]({site}/rain-gardens.html), [desire paths]({site}/desire-paths.html)`,
          pictures: [
            ['harbour', 'Cranes and water in the evening'],
            ['sketch', 'A plan of three basins and a path'],
          ],
        },
        {
          note: 'poor soil',
          daysAgo: 27,
          title: 'Why the soil stays poor',
          text: `For everybody who wants to “help” with a truck of humus: rich soil grows nettles, and nettles grow meetings. Sea thrift, thyme and stonecrop want it thin, dry and forgotten.`,
        },
        {
          note: 'site visit',
          daysAgo: 22,
          title: 'Site visit, windy',
          text: `Measured 14 m/s at the corner where the café is supposed to stand. Two oystercatchers are nesting on the gravel roof of the old scales house, so that one stays until they are done.

The old rails are still there under the asphalt. Keep them. A path that knows where it’s going.`,
          files: ['site-walk.gpx'],
          about: [
            {
              kind: 'place',
              name: 'Frihamnen',
              state: 'visited',
              lat: 57.7189,
              lng: 11.9615,
              formattedAddress: 'Frihamnen, Göteborg',
            },
          ],
        },
        {
          note: 'jury questions',
          daysAgo: 3,
          text: `What they will ask: What does it cost to run? Is the water safe? Where do the dogs go? What if it’s ugly in November?

Answer to the last one: show the photograph of the frozen reeds.`,
        },
        {
          note: 'shade paper',
          daysAgo: 30,
          text: `For Mölndal, numbers at last: {site}/shade-on-school-yards.html`,
          about: [
            {
              kind: 'article_paper',
              name: 'Shade on school yards',
              state: 'read',
              stateDaysAgo: 27,
              detailsReadDaysAgo: 30,
              attributes: {
                subtype: 'paper',
                publisher: 'Journal of Small Cities',
                authors: ['Amina Yusuf', 'Per Lind'],
                publishedAt: '2024-09-01',
                venue: 'Journal of Small Cities',
                pageCount: 18,
                abstract:
                  'We measured ten school yards over two summers. Where trees covered a third of the ground, children stayed outside twice as long.',
                sourceUrl: '{site}/shade-on-school-yards.html',
              },
            },
          ],
        },
        {
          note: 'sitting apart',
          daysAgo: 14,
          text: `{site}/sitting-apart.html`,
          about: [
            {
              kind: 'article_paper',
              name: 'Sitting apart: seat length and talk on eleven squares',
              detailsReadDaysAgo: 14,
              attributes: {
                subtype: 'paper',
                publisher: 'Journal of Small Cities',
                authors: ['Ilse Brandt', 'Tomás Ferreira', 'Ada Okoye'],
                publishedAt: '2021-03-01',
                venue: 'Journal of Small Cities',
                pageCount: 24,
                abstract:
                  'Strangers talk on long benches. On eleven squares we counted who sat where, for how long, and whether a word was said. Each further metre of uninterrupted seat raised the chance of a conversation; arm rests undid it.',
                sourceUrl: '{site}/sitting-apart.html',
              },
            },
          ],
        },
        {
          note: 'puddle atlas',
          daysAgo: 22,
          text: `{site}/puddle-atlas`,
          page: {
            kind: 'website',
            name: 'The Puddle Atlas',
            state: 'visited',
            stateDaysAgo: 5,
            detailsReadDaysAgo: 22,
            picture: 'site-puddle-atlas',
            icon: 'icon-drop',
            attributes: {
              url: '{site}/puddle-atlas',
              siteName: 'The Puddle Atlas',
              description: 'Where the water stands after rain, drawn by the people who step in it',
            },
          },
        },
        { task: 'Order samples for the west edge', day: 6 },
        {
          event: 'Jury for the harbour park',
          day: 4,
          from: '13:00',
          to: '16:30',
          venue: 'City hall',
        },
        { event: 'Site walk with the municipality', day: 12, from: '08:30', to: '10:00' },
        {
          kind: 'article_paper',
          name: 'Where people sit when nobody tells them',
          state: 'read',
          attributes: {
            subtype: 'article',
            authors: ['Alma Reuter'],
            publishedAt: '1981',
            readingMinutes: 25,
          },
        },
        {
          kind: 'article_paper',
          name: 'The tree that was too big',
          daysAgo: 110,
          attributes: {
            subtype: 'article',
            publisher: 'The Evening Harbour',
            authors: ['Petra Wik'],
            publishedAt: '2026-07-04',
            readingMinutes: 7,
          },
        },
        {
          kind: 'article_paper',
          name: 'Who sweeps the square?',
          daysAgo: 330,
          state: 'read',
          stateDaysAgo: 327,
          attributes: {
            subtype: 'article',
            publisher: 'The Evening Harbour',
            authors: ['Oskar Blom'],
            publishedAt: '2024-11-18',
            readingMinutes: 11,
          },
        },
        {
          kind: 'article_paper',
          name: 'Nine ways to cross a road slowly',
          daysAgo: 255,
          attributes: {
            subtype: 'article',
            publisher: 'Slow Streets Quarterly',
            authors: ['Amina Yusuf'],
            publishedAt: '2025-02-01',
            readingMinutes: 14,
          },
        },
        { kind: 'topic', name: 'Rain gardens' },
      ],
    },
    {
      name: 'Plants I trust',
      colour: 'jade',
      holds: [
        {
          note: 'shade list',
          daysAgo: 88,
          title: 'Dry shade',
          text: `Epimedium. Epimedium again. Ferns on the north side (*Dryopteris*), wood millet where it may move about, and hellebores near the door where people are late and look down.`,
        },
        {
          note: 'street trees',
          daysAgo: 57,
          title: 'Street trees that survive students',
          text: `1. Hornbeam
2. Field maple
3. Swedish whitebeam: berries, birds, no drama
4. Honey locust, if somebody else sweeps

Not again: silver birch in paving. They die politely, one after the other.`,
        },
        {
          kind: 'website',
          name: 'Nursery list, west coast',
          daysAgo: 95,
          detailsReadDaysAgo: 95,
          icon: 'icon-tree',
          pageText:
            'Who grows what between the border and the strait, with the telephone numbers that still work.',
          attributes: { url: '{site}/nursery-list', siteName: 'Nursery list, west coast' },
        },
        { kind: 'topic', name: 'Dry shade' },
      ],
    },
  ],
}
