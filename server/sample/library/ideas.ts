/*
 * Gathers notes, tasks and saved sites about ideas into one object and hangs the newspaper
 * collection below it. Unlike a type import, the import of kerbside stays at run time: that module
 * is evaluated first, and its finished object is placed in fendles. If kerbside came to import
 * this module in turn, the cycle could let this literal run before kerbside has a value, which
 * throws a ReferenceError. Topics tie notes together by an equal kind and name, as Benches does
 * for the essay, the history and the two sites.
 */
import type { SampleFendle } from '../sampleTypes'
import { kerbside } from './kerbside'

/**
 * A note whose text is just an address describes the target under page, and sourceUrl repeats that
 * address, so the two have to be edited together. The note on bench sites has two addresses in its
 * text and describes them under about instead, each url matching one of them. The bench history
 * was saved 118 days ago and marked read 117 days ago, one day later. Since publishedAt is a fixed
 * date while daysAgo moves with day zero, a day zero that is too early would make a note older
 * than its article. The last line puts in the kerbside object itself, not a copy, so a change to
 * it shows in both places.
 */
export const ideas: SampleFendle = {
  name: 'Ideas',
  icon: '💡',
  colour: 'ochre',
  holds: [
    {
      note: 'sound map',
      daysAgo: 17,
      title: 'A map of sounds',
      text: `Every park plan shows what one sees. What if there were one that shows what one *hears*? Gravel, reeds, the kindergarten at ten, the tram until midnight, and one quiet place that is protected like a tree.

Record five minutes in five places. Draw it with circles. Show it to Farid before I find it silly.`,
      about: [{ kind: 'topic', name: 'Soundscapes' }],
    },
    {
      note: 'listen to a park',
      daysAgo: 18,
      text: `{site}/how-to-listen-to-a-park.html`,
      page: {
        kind: 'article_paper',
        name: 'How to listen to a park',
        detailsReadDaysAgo: 18,
        attributes: {
          subtype: 'article',
          publisher: 'Common Ground',
          authors: ['Noor Haddad'],
          publishedAt: '2026-08-21',
          readingMinutes: 1,
          sourceUrl: '{site}/how-to-listen-to-a-park.html',
        },
      },
      about: [{ kind: 'topic', name: 'Soundscapes' }],
    },
    {
      note: 'puddle festival',
      daysAgo: 36,
      text: `A festival that only takes place when it rains.`,
    },
    {
      note: 'swap shelf',
      daysAgo: 61,
      title: 'Shelf in the stairway',
      text: `A shelf by the letter boxes: take something, leave something. Rules on one card:

1. It works
2. It’s clean
3. It isn’t a printer`,
      pictures: [['bookshelf', 'A shelf full of books']],
    },
    {
      note: 'essay',
      daysAgo: 120,
      title: 'On benches (draft for the journal)',
      text: `A bench is a small promise: you may stay. That is why cities are so careful with them.

For a year I have counted, on my way to work, who sits where. On the square in front of the station there are eleven seats, all of them single, with arm rests as high as a bowl of soup. In the course of a year I have seen two conversations there. Three hundred metres on, behind the library, somebody forgot to replace an old plank of five metres. It is cracked, it faces a wall with ivy, and it is never empty.

## What the plank knows
It doesn’t decide how many people fit on it. Two can sit as far apart as strangers do, or as close as they like. One can lie down. A child can walk along it, holding a hand, and many do; the ivy side is worn by small shoes.

## What it costs
Less than one of the seats. I asked.

The usual answer is that long benches attract “the wrong people”. I would like to meet them. So far I have met: a woman who feeds nobody, on principle; a man who reads the same newspaper as his brother in another city, at the same hour; two boys with one pair of headphones; and Bertil.

## What I would like to try
A street in which nothing may be designed for one person alone. No single chairs, no table for one, no swing without a neighbour. Not as a law. Just to see what it does to us.

*To do: shorter. Find the number for the seats. Does Bertil want to be in it?*`,
      about: [{ kind: 'topic', name: 'Benches' }],
    },
    {
      note: 'bench history',
      daysAgo: 118,
      text: `{site}/a-short-history-of-the-bench.html`,
      page: {
        kind: 'article_paper',
        name: 'A short history of the bench',
        state: 'read',
        stateDaysAgo: 117,
        detailsReadDaysAgo: 118,
        attributes: {
          subtype: 'article',
          publisher: 'Common Ground',
          authors: ['Noor Haddad'],
          publishedAt: '2025-05-16',
          readingMinutes: 1,
          sourceUrl: '{site}/a-short-history-of-the-bench.html',
        },
      },
      about: [{ kind: 'topic', name: 'Benches' }],
    },
    {
      note: 'bench sites',
      daysAgo: 97,
      title: 'Two places that take benches seriously',
      text: `One counts them, the other one mends them. Ask both for the price of a plank.

{site}/bench-register
{site}/plank-and-screw`,
      about: [
        {
          kind: 'website',
          name: 'The Bench Register',
          state: 'visited',
          stateDaysAgo: 90,
          detailsReadDaysAgo: 97,
          picture: 'site-bench-register',
          icon: 'icon-bench',
          attributes: {
            url: '{site}/bench-register',
            siteName: 'The Bench Register',
            description:
              '4,112 public seats in nine towns, with a note on who is missing from them',
          },
        },
        {
          kind: 'website',
          name: 'Plank & Screw',
          detailsReadDaysAgo: 97,
          attributes: {
            url: '{site}/plank-and-screw',
            siteName: 'Plank & Screw',
            description: 'Volunteers who mend what others sit on',
          },
        },
        { kind: 'topic', name: 'Benches' },
      ],
    },
    {
      note: 'sketching habit',
      daysAgo: 24,
      text: `Draw one thing a day that isn’t for anybody. Today: the cat, who moved.`,
      pictures: [['cat', 'A sleeping cat, drawn with a few lines']],
    },
    { task: 'Record five minutes at the harbour' },
    { task: 'Shorten the essay on benches', day: 21 },
    {
      kind: 'website',
      name: 'Common Ground',
      daysAgo: 365,
      state: 'visited',
      stateDaysAgo: 2,
      detailsReadDaysAgo: 2,
      picture: 'site-common-ground',
      icon: 'icon-ground',
      attributes: {
        url: '{site}/common-ground',
        siteName: 'Common Ground',
        description: 'A small magazine about what belongs to everybody',
      },
    },
    {
      kind: 'book',
      name: 'Drawing with a Stick',
      daysAgo: 24,
      attributes: {
        authors: ['Hana Vesely'],
        publishedAt: '1988',
        pageCount: 128,
        genres: ['Art'],
      },
    },
    {
      kind: 'website',
      name: 'Lend a Ladder',
      daysAgo: 44,
      detailsReadDaysAgo: 44,
      attributes: {
        url: '{site}/lend-a-ladder',
        siteName: 'Lend a Ladder',
        description: 'Tools that live next door, by street',
      },
    },
    {
      kind: 'website',
      name: 'The Museum of Lost Gloves',
      daysAgo: 150,
      state: 'visited',
      stateDaysAgo: 144,
      detailsReadDaysAgo: 150,
      attributes: {
        url: '{site}/lost-gloves',
        siteName: 'The Museum of Lost Gloves',
        description: 'Singles only, with the place where each one was found',
      },
    },
    {
      kind: 'website',
      name: 'Letters on Walls',
      daysAgo: 280,
      detailsReadDaysAgo: 280,
      attributes: {
        url: '{site}/letters-on-walls',
        siteName: 'Letters on Walls',
        description: 'Old shop signs, photographed before the painters come',
      },
    },
    {
      kind: 'other',
      name: 'Birdsong Pocket',
      daysAgo: 81,
      pageText: 'Hold up your phone in the park and it tells you who is singing, and about what.',
      attributes: { url: '{site}/birdsong-pocket' },
    },
  ],
  fendles: [kerbside],
}
