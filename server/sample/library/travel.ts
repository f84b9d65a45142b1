/*
 * Sample content for the travel collection: loose notes, tasks, saved pages and things at the top,
 * then five nested collections. Three of those are written here, and `guests` and `wishes` come
 * ready-made from places.ts, so their content is edited there. Two kinds of offset run through the
 * data in opposite directions. `daysAgo` and its relatives count back into the past, while `day`
 * on tasks and events counts forward, so a negative `day` has already gone by. Notes, events and
 * tasks about the same trip are separate entries that share only their collection.
 */
import type { SampleFendle } from '../sampleTypes'
import { guests, wishes } from './places'

/**
 * The Lisbon event starts on day 23 and lasts 7 days, so it covers offsets 23 to 29; the museum
 * ticket task on day 3 falls well before it, and moving the trip means checking both. The
 * cancelled class sits at -9, nine days back, with its times as plain `HH:MM` strings. `{note rye
 * loaf}` in the mail from Inês must match a `note` value in kitchen.ts exactly. Places here are
 * literals since `place` is not exported, and they may be visited without a `stateDaysAgo`. In
 * `pictures`, each pair is a picture name followed by its description.
 */
export const travel: SampleFendle = {
  name: 'Travel',
  icon: '✈️',
  colour: 'amethyst',
  holds: [
    {
      note: 'packing',
      daysAgo: 19,
      title: 'Packing list that has never failed',
      text: `## Always
- [ ] Passports (blue folder, top drawer)
- [ ] Chargers, one each, named
- [ ] Ear plugs
- [ ] The small first-aid bag
- [ ] Kanin. **Without Kanin nobody sleeps**

## Children
- [ ] Swimming things in the hand luggage
- [ ] Crayons, the twisting ones
- [ ] One secret new book

## Before the door
- [ ] Fridge, windows, Gunnar
- [ ] Key to Samira`,
    },
    {
      note: 'night train',
      daysAgo: 64,
      text: `Night trains: book the berths 90 days ahead, upper ones for adults, take slippers. {site}/night-trains.html knows everything.`,
      page: {
        kind: 'article_paper',
        name: 'How to sleep on a night train',
        state: 'read',
        stateDaysAgo: 63,
        detailsReadDaysAgo: 64,
        attributes: {
          subtype: 'article',
          publisher: 'Common Ground',
          authors: ['Ingrid Aas'],
          publishedAt: '2025-11-20',
          readingMinutes: 1,
          sourceUrl: '{site}/night-trains.html',
        },
      },
    },
    { task: 'Check the passports’ dates', day: 11 },
    {
      note: 'tide table app',
      daysAgo: 34,
      text: `{site}/tide-table.html`,
      page: { kind: 'other', name: 'Tide Table', attributes: { url: '{site}/tide-table.html' } },
    },
    {
      note: 'lamplighter',
      daysAgo: 2,
      text: `{site}/the-last-lamplighter.html`,
      page: {
        kind: 'article_paper',
        name: 'The last lamplighter of Vesterholm',
        detailsReadDaysAgo: 2,
        attributes: {
          subtype: 'article',
          publisher: 'Common Ground',
          authors: ['Mats Ekberg'],
          publishedAt: '2026-12-11',
          readingMinutes: 5,
          sourceUrl: '{site}/the-last-lamplighter.html',
        },
      },
    },
    {
      kind: 'book',
      name: 'Ten Thousand Steps to the Sea',
      daysAgo: 320,
      state: 'abandoned',
      stateDaysAgo: 301,
      picture: 'cover-steps',
      attributes: {
        authors: ['Ottilie Crane'],
        publishedAt: '2001',
        pageCount: 390,
        genres: ['Travel'],
        progress: { page: 100 },
      },
    },
    {
      kind: 'product',
      name: 'Ear plugs, wax',
      daysAgo: 64,
      state: 'owned',
      attributes: { brand: 'Stilla', price: { amount: 59, currency: 'SEK' } },
    },
    {
      kind: 'website',
      name: 'Slow Carriages',
      daysAgo: 72,
      detailsReadDaysAgo: 72,
      picture: 'site-slow-carriages',
      icon: 'icon-train',
      attributes: {
        url: '{site}/slow-carriages',
        siteName: 'Slow Carriages',
        description: 'A podcast and a timetable for everybody who would rather arrive tomorrow',
      },
    },
  ],
  fendles: [
    {
      name: 'Lisbon',
      colour: 'ochre',
      description: 'A week with Inês and her terrace.',
      holds: [
        {
          note: 'lisbon plan',
          daysAgo: 6,
          title: 'Lisbon, loosely',
          text: `Inês says: one thing before lunch, one after, and in between nothing at all.

**Day 1** Arrive, terrace, sardines
**Day 2** Tile museum in the morning, ferry to Cacilhas and back just for the ferry
**Day 3** Flea market. Juno gets 10 € and complete freedom
**Day 4** Beach, by train
**Day 5** The gardens at Gulbenkian. I call it work
**Day 6** Whatever we liked best, again

- [x] Flights
- [x] Ask Inês about a cot
- [ ] Tickets for the tile museum
- [ ] Learn to say “no onions” (→ Portuguese)`,
          pictures: [
            ['tram', 'A yellow tram on a steep street'],
            ['tiles', 'Blue and white tiles'],
          ],
          about: [
            {
              kind: 'place',
              name: 'Museu Nacional do Azulejo',
              lat: 38.7247,
              lng: -9.1137,
              formattedAddress: 'Rua da Madre de Deus 4, Lisboa',
            },
            {
              kind: 'place',
              name: 'Feira da Ladra',
              lat: 38.7155,
              lng: -9.1256,
              formattedAddress: 'Campo de Santa Clara, Lisboa',
            },
            {
              kind: 'place',
              name: 'Jardim Gulbenkian',
              lat: 38.737,
              lng: -9.1546,
              formattedAddress: 'Av. de Berna 45A, Lisboa',
            },
          ],
        },
        {
          note: 'mail from ines',
          daysAgo: 10,
          title: 'Da Inês',
          text: `> Minha querida, a casa é vossa. A chave está com o senhor Joaquim do café em frente: ele vai fingir que não sabe de nada até vocês provarem o pastel de nata. O berço já cá está. Tragam pão de centeio, que aqui ninguém o sabe fazer!

She wants [rye bread]({note rye loaf}). Bake two on the day before.`,
          about: [{ kind: 'person', name: 'Inês' }],
        },
        {
          note: 'ferry tickets',
          daysAgo: 5,
          title: 'Train and ferry, booked',
          text: `Four seats facing each other, on the side of the sea. The ferry to Cacilhas needs no ticket, only coins and patience.`,
          files: ['train-tickets.pdf'],
        },
        {
          note: 'vocabulary',
          daysAgo: 4,
          title: 'Português, lição 7',
          text: `sem cebola: without onions
a conta, por favor: the bill, please
devagar: slowly (the word I need most)
estou a aprender: I am learning
saudade: Inês refuses to translate it

**ão** is said through the nose, like a goose with good manners: pão, mão, não, coração`,
          files: ['vocabulary.txt'],
        },
        {
          note: 'portuguese course',
          daysAgo: 52,
          text: `{site}/portuguese-slowly`,
          page: {
            kind: 'other',
            name: 'Portuguese, slowly',
            pageText:
              'Twelve evenings on the telephone with a patient person from Setúbal. You may bring your children.',
            attributes: { url: '{site}/portuguese-slowly' },
          },
        },
        { event: 'Portuguese class', day: -9, from: '19:30', to: '20:30', state: 'cancelled' },
        { task: 'Buy tickets for the tile museum', day: 3 },
        { event: 'Lisbon', day: 23, days: 7 },
      ],
    },
    {
      name: 'Japan',
      colour: 'carmine',
      description: 'Four weeks before the children. Kept for the next time.',
      holds: [
        {
          note: 'naoshima',
          daysAgo: 890,
          title: 'Naoshima',
          text: `We took the first ferry and had the island to ourselves until eleven. In the museum one sits on the floor in a white room with a hole in the ceiling, and the sky comes in and does the rest. Elias, who finds most art too long, stayed for an hour.

Bicycles at the harbour, the ones with gears. Buy lunch *before* the hill.`,
          pictures: [['island', 'An island in a calm sea']],
          about: [
            {
              kind: 'place',
              name: 'Chichu Art Museum',
              state: 'visited',
              lat: 34.4454,
              lng: 133.9861,
              formattedAddress: 'Naoshima, Kagawa',
            },
          ],
        },
        {
          note: 'phrases',
          daysAgo: 905,
          title: 'ことば',
          text: `すみません: excuse me, sorry, thank you, hello waiter
これをください: this one, please
おすすめは何ですか: what do you recommend?
お腹いっぱいです: I am full (nobody believes it)
また来ます: we will come back`,
        },
        {
          note: 'moss garden',
          daysAgo: 893,
          title: 'Moss, notes for work',
          text: `One copies a sutra before one may enter. It takes forty minutes, and after that one walks slower. Best entrance design I have ever seen: it changes the visitor, not the gate.

Under the maples: haircap moss on clay, swept every day with a broom made of twigs. **120 kinds.** The paths are a little too narrow for two, so people stop talking.`,
          pictures: [['temple', 'A gate among trees in the mist']],
        },
      ],
    },
    {
      name: 'Islands close by',
      colour: 'plum',
      holds: [
        {
          note: 'styrso',
          daysAgo: 148,
          title: 'Styrsö with the bikes',
          text: `Ferry from Saltholmen, every half hour, the children stand at the front. Left at the church, then always along the water. Swimming: the flat rocks behind the third boathouse. Waffles until five, and they mean five.`,
          pictures: [['bike', 'A bicycle leaning on a red boathouse']],
          about: [
            {
              kind: 'place',
              name: 'Styrsö Bratten',
              state: 'visited',
              lat: 57.6163,
              lng: 11.7876,
              formattedAddress: 'Styrsö, Göteborg',
            },
            {
              kind: 'place',
              name: 'Saltholmen',
              state: 'visited',
              lat: 57.6601,
              lng: 11.841,
              formattedAddress: 'Saltholmsgatan, Göteborg',
            },
          ],
        },
        {
          note: 'lighthouse idea',
          daysAgo: 37,
          text: `One can sleep in the lighthouse keeper’s house on Vinga. Ask Mats and Katrin? They’d bring the good cheese.`,
          about: [
            { kind: 'person', name: 'Katrin' },
            { kind: 'person', name: 'Mats' },
          ],
        },
      ],
    },
    guests,
    wishes,
  ],
}
