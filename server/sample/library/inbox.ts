import type { SampleFendle } from '../sampleTypes'

/** The Inbox is in every library from the start; what nobody has put elsewhere yet is in it. */
export const inbox: SampleFendle = {
  name: 'Inbox',
  holds: [
    {
      note: 'heard on the tram',
      daysAgo: 0,
      text: `Heard on the tram: “He isn’t late, he’s *early for the next one*.”`,
    },
    {
      note: 'plumber number',
      daysAgo: 1,
      text: `Plumber that Samira likes: call before eight, say you are from number 12`,
      about: [{ kind: 'person', name: 'Samira' }],
    },
    {
      note: 'link to read',
      daysAgo: 3,
      text: `{site}/desire-paths.html`,
      page: {
        kind: 'article_paper',
        name: 'The paths that nobody planned',
        readDaysAgo: 3,
        attributes: {
          subtype: 'article',
          publisher: 'Common Ground',
          authors: ['Ingrid Aas'],
          publishedAt: '2026-02-11',
          readingMinutes: 1,
          sourceUrl: '{site}/desire-paths.html',
        },
      },
    },
  ],
}
