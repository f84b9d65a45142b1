import type { SampleFendle } from '../sampleTypes'

export const books: SampleFendle = {
  name: 'Books & films',
  icon: '📚',
  colour: 'plum',
  holds: [
    {
      note: 'book circle',
      daysAgo: 11,
      title: 'Book circle',
      text: `Next: **The Summer Book**. Everybody has read it, nobody remembers it the same way. Lovisa brings cake and opinions, this time to Café Lykta.

Questions:
1. Is the grandmother kind?
2. What is never said about the mother?
3. Would you have let her climb the lighthouse?`,
      about: [
        {
          kind: 'book',
          name: 'The Summer Book',
          state: 'reading',
          attributes: {
            authors: ['Tove Jansson'],
            publishedAt: '1972',
            pageCount: 184,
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
      note: 'le guin quote',
      daysAgo: 41,
      text: `> “It is good to have an end to journey toward; but it is the journey that matters, in the end.”

*The Left Hand of Darkness*, on the tram, nearly missed my stop.`,
    },
    {
      note: 'why i stopped',
      daysAgo: 102,
      text: `Allowed to stop reading at page 50. At page 100 one has to say why. After that one is simply stubborn.`,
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
          kind: 'book',
          name: 'The Left Hand of Darkness',
          state: 'read',
          attributes: { authors: ['Ursula K. Le Guin'], publishedAt: '1969', pageCount: 304 },
        },
        {
          kind: 'book',
          name: 'Braiding Sweetgrass',
          attributes: { authors: ['Robin Wall Kimmerer'], publishedAt: '2013', pageCount: 408 },
        },
        {
          kind: 'book',
          name: 'Invisible Cities',
          state: 'read',
          attributes: { authors: ['Italo Calvino'], publishedAt: '1972', pageCount: 165 },
        },
        {
          kind: 'book',
          name: 'The Rings of Saturn',
          attributes: { authors: ['W. G. Sebald'], publishedAt: '1995', pageCount: 296 },
        },
        {
          kind: 'book',
          name: 'Livro do Desassossego',
          state: 'abandoned',
          attributes: { authors: ['Fernando Pessoa'], publishedAt: '1982' },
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

Last time: *My Neighbour Totoro*, for the fifth time. Elias cried at the bus stop, for the fifth time.`,
          about: [
            {
              kind: 'movie_tv',
              name: 'My Neighbour Totoro',
              state: 'watched',
              attributes: {
                subtype: 'film',
                year: 1988,
                director: 'Hayao Miyazaki',
                runtimeMinutes: 86,
              },
            },
          ],
        },
        {
          kind: 'movie_tv',
          name: 'The Gleaners and I',
          attributes: { subtype: 'film', year: 2000, director: 'Agnès Varda', runtimeMinutes: 82 },
        },
        {
          kind: 'movie_tv',
          name: 'Playtime',
          attributes: {
            subtype: 'film',
            year: 1967,
            director: 'Jacques Tati',
            runtimeMinutes: 124,
          },
        },
        {
          kind: 'movie_tv',
          name: 'Paterson',
          state: 'watched',
          attributes: {
            subtype: 'film',
            year: 2016,
            director: 'Jim Jarmusch',
            runtimeMinutes: 118,
          },
        },
        {
          kind: 'podcast',
          name: '99% Invisible',
          state: 'listening',
          attributes: { showName: '99% Invisible' },
        },
      ],
    },
  ],
}
