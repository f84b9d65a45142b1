/*
 * Describes one branch of the sample library as plain data: a fendle with notes, an event and a
 * task of its own, and three nested fendles for reading, watching and listening. Things such as
 * books and films appear in two ways, either inside the `about` of a note or directly in `holds`.
 * Times are mostly offsets in days, with `daysAgo` counting back and `day` counting from the
 * present, while `publishedAt` is fixed. Other sample files refer to the notes by their `note`
 * names, so those names act as keys.
 */
import type { SampleFendle } from '../sampleTypes'

/**
 * “The Island Year” is mentioned by three notes, but only the first carries its details; the
 * others repeat kind and name, which have to stay identical. Some numbers support each other: its
 * progress is page 96 of 184, just past the page 90 quoted in the margin notes. Where an entry has
 * both `daysAgo` and `stateDaysAgo`, the second is smaller, as a state follows the saving.
 * `readDaysAgo` also occurs on films, so it does not mean that somebody finished a book. `{site}`
 * and `{read}` are literal text here, since only `${…}` interpolates.
 */
export const books: SampleFendle = {
  name: 'Books & films',
  icon: '📚',
  colour: 'plum',
  holds: [
    {
      note: 'book circle',
      daysAgo: 11,
      title: 'Book circle',
      text: `Next: **The Island Year**. Everybody has read it, nobody remembers it the same way. Lovisa brings cake and opinions, this time to Café Lykta.

Questions:
1. Is the grandmother kind?
2. What is never said about the mother?
3. Would you have let her climb the lighthouse?`,
      about: [
        {
          kind: 'book',
          name: 'The Island Year',
          daysAgo: 64,
          state: 'reading',
          stateDaysAgo: 16,
          readDaysAgo: 64,
          picture: 'cover-island',
          attributes: {
            authors: ['Maren Holt'],
            publishedAt: '1972',
            pageCount: 184,
            publisher: 'Lantern Press',
            genres: ['Fiction', 'Family'],
            description:
              'A girl and her grandmother spend a whole year on an island that is meant for summers. They build a jetty, quarrel about God and potatoes, and wait for a letter that both pretend not to wait for.',
            progress: { page: 96 },
          },
        },
        {
          kind: 'place',
          name: 'Café Lykta',
          lat: 57.6977,
          lng: 11.9533,
          formattedAddress: 'Linnégatan 38, Göteborg',
        },
      ],
    },
    {
      note: 'salt road quote',
      daysAgo: 41,
      text: `> “A map is a promise that somebody else made to the ground.”

*The Salt Road*, on the tram, nearly missed my stop.`,
      about: [
        {
          kind: 'book',
          name: 'The Salt Road',
          daysAgo: 120,
          state: 'read',
          stateDaysAgo: 38,
          readDaysAgo: 120,
          picture: 'cover-salt',
          attributes: {
            authors: ['Imke Varga'],
            publishedAt: '1969',
            pageCount: 304,
            publisher: 'Hollow Hill',
            genres: ['Science fiction', 'Classics'],
            description:
              'An envoy crosses a dried-up sea with a caravan that counts its days in songs. Half travel book, half riddle.',
          },
        },
      ],
    },
    {
      note: 'why i stopped',
      daysAgo: 102,
      text: `Allowed to stop reading at page 50. At page 100 one has to say why. After that one is simply stubborn.`,
    },
    {
      note: 'island year margins',
      daysAgo: 4,
      title: 'Pencil in the margins',
      text: `p. 31: she never says “sorry”, she peels an orange for her
p. 58: the whole storm is told through what they forgot to bring in
p. 90: first time anybody laughs. Count the pages until the next one

The copy is Gunilla’s and she used *ink*.`,
      about: [{ kind: 'book', name: 'The Island Year' }],
    },
    {
      note: 'mamma reads along',
      daysAgo: 8,
      text: `Mamma reads it too now, in large print, and has sent three text messages about the potatoes.`,
      about: [{ kind: 'book', name: 'The Island Year' }],
    },
    { event: 'Book circle at Lovisa’s', day: 13, from: '19:00', to: '22:00' },
    { task: 'Return the library books', day: 0 },
  ],
  fendles: [
    {
      name: 'Reading',
      colour: 'magenta',
      holds: [
        {
          note: 'bedtime books',
          daysAgo: 48,
          title: 'Read aloud, approved by both',
          text: `Rare: Juno (8) *and* Tove (4) want to hear them again.

**How Fish Sleep**: true, short, with a page that one may shout
**Mr Pelikan’s Very Small Hotel**: eleven rooms, one of them in a teapot`,
          about: [
            {
              kind: 'book',
              name: 'How Fish Sleep',
              state: 'read',
              picture: 'cover-fish',
              attributes: {
                authors: ['Bo Tanaka-Lund'],
                publishedAt: '2021',
                pageCount: 40,
                genres: ['Children', 'Nature'],
              },
            },
            {
              kind: 'book',
              name: 'Mr Pelikan’s Very Small Hotel',
              state: 'read',
              stateDaysAgo: 44,
              picture: 'cover-hotel',
              attributes: {
                authors: ['Odile Marsh'],
                publishedAt: '2017',
                pageCount: 64,
                genres: ['Children', 'Humour'],
              },
            },
          ],
        },
        {
          kind: 'book',
          name: 'Grass That Remembers',
          daysAgo: 33,
          readDaysAgo: 33,
          picture: 'cover-grass',
          attributes: {
            authors: ['Ruth Calloway'],
            publishedAt: '2013',
            pageCount: 408,
            publisher: 'Fieldwork Books',
            genres: ['Nature', 'Essays'],
            description:
              'What a botanist learned from the people who used to mow the meadows she measures. Every chapter begins with a plant and ends with a neighbour.',
          },
        },
        {
          kind: 'book',
          name: 'Cities of Rain',
          daysAgo: 410,
          state: 'read',
          stateDaysAgo: 371,
          picture: 'cover-rain',
          attributes: {
            authors: ['Teo Almirante'],
            publishedAt: '1974',
            pageCount: 165,
            publisher: 'Lantern Press',
            genres: ['Fiction', 'Philosophy'],
            description:
              'Fifty-two cities, each described by the way the water leaves it. Petter gives it to every new colleague.',
          },
        },
        {
          kind: 'book',
          name: 'Walking East until Tuesday',
          daysAgo: 205,
          attributes: { authors: ['W. Harrow'], publishedAt: '1995', pageCount: 296 },
        },
        {
          kind: 'book',
          name: 'O livro das horas lentas',
          daysAgo: 88,
          state: 'abandoned',
          stateDaysAgo: 52,
          attributes: {
            authors: ['Duarte Sequeira'],
            publishedAt: '1982',
            pageCount: 340,
            progress: { page: 51 },
          },
        },
        {
          kind: 'book',
          name: 'The Clockmaker’s Winter',
          daysAgo: 15,
          readDaysAgo: 15,
          picture: 'cover-clock',
          attributes: {
            authors: ['Edda Rosenkrantz'],
            publishedAt: '2020',
            pageCount: 352,
            publisher: 'Nightshelf',
            genres: ['Crime'],
            description:
              'Somebody stops every clock in a mountain town, one each night. The eleventh one belonged to the mayor.',
          },
        },
        {
          kind: 'book',
          name: 'Small Words for Big Weather',
          daysAgo: 70,
          state: 'reading',
          stateDaysAgo: 29,
          picture: 'cover-weather',
          attributes: {
            authors: ['Signe Aaltonen', 'Kofi Mensah-Reed'],
            publishedAt: '1999',
            pageCount: 96,
            genres: ['Poetry'],
            progress: { page: 81 },
          },
        },
        {
          kind: 'book',
          name: 'The Quiet Orchestra',
          daysAgo: 260,
          state: 'read',
          stateDaysAgo: 199,
          attributes: {
            authors: ['Leopold Ness'],
            publishedAt: '2011',
            pageCount: 221,
            genres: ['Music', 'History'],
          },
        },
        {
          kind: 'book',
          name: 'Nobody Swims in November',
          daysAgo: 9,
          picture: 'cover-november',
          attributes: {
            authors: ['Freja Stoltz'],
            publishedAt: '2025',
            pageCount: 278,
            genres: ['Fiction'],
          },
        },
      ],
    },
    {
      name: 'To watch',
      colour: 'azure',
      holds: [
        {
          note: 'film night',
          daysAgo: 25,
          title: 'Film night, children’s choice',
          text: `Rules: whoever chooses may not be asked “are you sure?”.

Last time: *The Moss Bear*, for the fifth time. Elias cried at the bus stop, for the fifth time.`,
          about: [
            {
              kind: 'movie_tv',
              name: 'The Moss Bear',
              daysAgo: 420,
              state: 'watched',
              stateDaysAgo: 25,
              readDaysAgo: 40,
              picture: 'poster-moss-bear',
              attributes: {
                subtype: 'film',
                tmdbId: '103',
                year: 1988,
                director: 'Haruo Minase',
                genres: ['Animation', 'Family'],
                runtimeMinutes: 86,
                cast: ['Yuki Tanabe', 'Sora Minase'],
              },
            },
          ],
        },
        {
          note: 'lovisa recommends',
          daysAgo: 17,
          title: 'Lovisa says we have to',
          text: `On the way back from Mölndal, with the windows open:

1. **The Strait**: first two evenings are slow, then nobody goes to bed
2. **Low Water**: the old one! Not the one with the helicopter
3. Something about a lost property office. She couldn’t stop laughing, so I don’t know what it’s about`,
          about: [
            {
              kind: 'movie_tv',
              name: 'The Strait',
              state: 'watching',
              stateDaysAgo: 12,
              readDaysAgo: 16,
              picture: 'poster-strait',
              attributes: {
                subtype: 'series',
                tmdbId: '110',
                year: 2011,
                genres: ['Crime'],
                seasons: 4,
                cast: ['Hedda Frisk', 'Jonas Kvam'],
                position: { season: 1, episode: 4 },
              },
            },
            { kind: 'movie_tv', name: 'Low Water', attributes: { subtype: 'film' } },
            {
              kind: 'movie_tv',
              name: 'The Lost Property Office',
              readDaysAgo: 16,
              picture: 'poster-lost-property',
              attributes: {
                subtype: 'series',
                tmdbId: '109',
                year: 2014,
                genres: ['Comedy'],
                seasons: 3,
                cast: ['Alfie Brook', 'Winnie Adeyemi', 'Clive Marl'],
              },
            },
          ],
        },
        {
          kind: 'movie_tv',
          name: 'What the Field Kept',
          daysAgo: 53,
          readDaysAgo: 53,
          picture: 'poster-field',
          attributes: {
            subtype: 'film',
            tmdbId: '102',
            year: 2000,
            director: 'Ana Bellweather',
            genres: ['Documentary'],
            runtimeMinutes: 82,
          },
        },
        {
          kind: 'movie_tv',
          name: 'The Weather House',
          daysAgo: 140,
          readDaysAgo: 21,
          picture: 'poster-weather-house',
          attributes: {
            subtype: 'film',
            tmdbId: '101',
            year: 1967,
            director: 'Lucien Abadie',
            genres: ['Comedy'],
            runtimeMinutes: 124,
            cast: ['Lucien Abadie', 'Odile Marchetti'],
            watchProviders: {
              region: 'GB',
              checkedAt: '{read}',
              stream: [{ name: 'Lantern' }],
              rent: [{ name: 'Kiosk' }, { name: 'Matinee' }],
            },
          },
        },
        {
          kind: 'movie_tv',
          name: 'Route 14',
          daysAgo: 300,
          state: 'watched',
          stateDaysAgo: 214,
          picture: 'poster-route',
          attributes: {
            subtype: 'film',
            tmdbId: '104',
            year: 2016,
            director: 'June Halloway',
            genres: ['Drama'],
            runtimeMinutes: 118,
          },
        },
        {
          kind: 'movie_tv',
          name: 'Noodle Street',
          daysAgo: 77,
          state: 'watched',
          stateDaysAgo: 61,
          picture: 'poster-noodle',
          attributes: {
            subtype: 'film',
            tmdbId: '108',
            year: 1985,
            director: 'Kenji Orihara',
            genres: ['Comedy'],
            runtimeMinutes: 114,
          },
        },
        {
          kind: 'movie_tv',
          name: 'Supper at Vik',
          daysAgo: 31,
          attributes: {
            subtype: 'film',
            year: 1987,
            director: 'Kirsten Hald',
            genres: ['Drama'],
            runtimeMinutes: 103,
          },
        },
        {
          kind: 'movie_tv',
          name: 'Paper Harbour',
          daysAgo: 190,
          state: 'watched',
          stateDaysAgo: 96,
          attributes: { subtype: 'series', year: 2022, genres: ['Drama', 'Family'], seasons: 1 },
        },
        {
          kind: 'movie_tv',
          name: 'Nine Umbrellas',
          daysAgo: 6,
          picture: 'poster-umbrellas',
          attributes: {
            subtype: 'film',
            year: 2024,
            director: 'Amparo Quist',
            genres: ['Romance', 'Comedy'],
            runtimeMinutes: 97,
          },
        },
        {
          kind: 'movie_tv',
          name: 'A Tall Ladder and a Song',
          daysAgo: 230,
          attributes: { subtype: 'film', year: 2018, genres: ['Documentary'], runtimeMinutes: 71 },
        },
      ],
    },
    {
      name: 'Listening',
      colour: 'viridian',
      description: 'For the tram, the allotment and the ironing.',
      holds: [
        {
          note: 'night ferry episode',
          daysAgo: 7,
          text: `{site}/night-ferry.html`,
          about: [
            {
              kind: 'podcast',
              name: 'The night ferry',
              readDaysAgo: 7,
              attributes: {
                subtype: 'episode',
                showName: 'Slow Carriages',
                episodeNumber: 27,
                durationMinutes: 58,
                publishedAt: '2026-02-03',
                audioUrl: '{site}/night-ferry.html',
              },
            },
          ],
        },
        {
          kind: 'podcast',
          name: 'The stationmaster’s cat',
          daysAgo: 29,
          state: 'listened',
          stateDaysAgo: 22,
          says: 'She has her own timetable, and for eleven years she has been on time.',
          attributes: {
            subtype: 'episode',
            showName: 'Slow Carriages',
            episodeNumber: 31,
            durationMinutes: 41,
            publishedAt: '2026-06-16',
            audioUrl: '{site}/slow-carriages/31',
          },
        },
        {
          kind: 'podcast',
          name: 'Who owns a hedge?',
          daysAgo: 12,
          state: 'listening',
          stateDaysAgo: 2,
          says: 'Two neighbours, one hornbeam and a surveyor who would rather be fishing.',
          attributes: {
            subtype: 'episode',
            showName: 'Soft Ground',
            episodeNumber: 112,
            durationMinutes: 44,
            publishedAt: '2026-11-26',
            audioUrl: '{site}/soft-ground/112',
          },
        },
        {
          kind: 'podcast',
          name: 'Concrete that drinks',
          daysAgo: 84,
          state: 'listened',
          stateDaysAgo: 80,
          says: 'A pavement with holes in it, and the town that stopped pumping its cellars.',
          attributes: {
            subtype: 'episode',
            showName: 'Soft Ground',
            episodeNumber: 98,
            durationMinutes: 52,
            publishedAt: '2026-04-30',
            audioUrl: '{site}/soft-ground/98',
          },
        },
        {
          kind: 'podcast',
          name: 'Rye, patiently',
          daysAgo: 46,
          says: 'A baker explains why the best loaf is the one from yesterday.',
          attributes: {
            subtype: 'episode',
            showName: 'Crumb',
            episodeNumber: 8,
            durationMinutes: 33,
            publishedAt: '2025-10-09',
            audioUrl: '{site}/crumb/8',
          },
        },
        {
          kind: 'podcast',
          name: 'Devagar',
          daysAgo: 58,
          state: 'listening',
          stateDaysAgo: 4,
          says: 'Portuguese for people with small children: five minutes a day, spoken slowly.',
          attributes: { subtype: 'show', showName: 'Devagar', audioUrl: '{site}/devagar' },
        },
        {
          kind: 'podcast',
          name: 'The tenor who counted to five',
          daysAgo: 3,
          says: 'What happens in a choir between the breath and the first note.',
          attributes: {
            subtype: 'episode',
            showName: 'Second Row, Left',
            durationMinutes: 26,
            publishedAt: '2026-12-15',
            audioUrl: '{site}/second-row/tenor',
          },
        },
        {
          kind: 'podcast',
          name: 'Ninety Seconds of Rain',
          daysAgo: 175,
          attributes: { subtype: 'show', showName: 'Ninety Seconds of Rain' },
        },
      ],
    },
  ],
}
