/*
 * Lists short loose notes in one flat collection, without icon, colour, description or nested
 * collections. None of the notes has a title, so text and the short note name are all there is to
 * show for most of them. The ages run from 0 to 12 days with each value used once, but not in
 * order: 3 stands before 2, and 10 and 12 before 9.
 */
import type { SampleFendle } from '../sampleTypes'

/**
 * The link note repeats its address in text and in sourceUrl, and its details were read on the day
 * it was saved, 3 days ago in both fields. In the last note the backtick string turns the escape
 * into a single line feed, so its text has length 1 and counts as true in a condition; only
 * trimming shows that it has no content.
 */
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
        detailsReadDaysAgo: 3,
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
    {
      note: 'gunnar and apples',
      daysAgo: 2,
      text: `Gunnar has smelled of apples since Sunday. Less water in the starter, and feed him earlier?`,
    },
    {
      note: 'coffee for altos',
      daysAgo: 4,
      text: `Thursday it is our turn to bring the coffee to the rehearsal. Altos drink it black, tenors drink all of it.`,
    },
    {
      note: 'straw',
      daysAgo: 5,
      text: `Straw under the strawberries before they lean over. Bertil has half a bale behind the compost.`,
    },
    {
      note: 'ferry in winter',
      daysAgo: 6,
      text: `From October, the ferry to Styrsö only goes once an hour. The café on the quay closes then too.`,
    },
    {
      note: 'microscope lamp',
      daysAgo: 7,
      text: `Juno asked again whether a microscope needs a lamp, or whether the moon is enough.`,
    },
    {
      note: 'cold bath house',
      daysAgo: 8,
      text: `The cold bath house is open until nine on Wednesdays. The sauna looks at the harbour.`,
    },
    {
      note: 'two minutes',
      daysAgo: 10,
      text: `Winter swimming, the rule of the woman with the red cap: as many minutes as the water has degrees, and never alone.`,
    },
    {
      note: 'swimming gloves',
      daysAgo: 12,
      text: `Lovisa swims in neoprene gloves and says that the fingers are the only part that complains.`,
    },
    {
      note: 'flat soup again',
      daysAgo: 9,
      text: `Freeze soup flat, in bags, like letters. It thaws in ten minutes and the drawer looks tidy.`,
    },
    // The server suggests deleting this empty note.
    { note: 'nothing', daysAgo: 11, text: `\n` },
  ],
}
