/*
 * Describes the choir's part of the sample library as one fendle without nested ones. It mixes
 * notes, a website, a product, a task, events and a place in a single list. Two links hold it
 * together: the transcript of the recording has to agree with its word timings, and the concert
 * finds its place by name. Days are offsets from the present, so past and coming events are told
 * apart by the sign of `day`.
 */
import type { SampleFendle } from '../sampleTypes'

/**
 * In `speech`, `starts` has one number for each word of `text`: the first turn has eight words and
 * eight starts. The times run on through the whole recording, so the second turn begins at 2.41,
 * after the first has ended at 2.21. Changing a word count means changing `starts` as well. The
 * weekly rehearsal begins in the past at day -25 and so next falls on day 3, four weeks later. The
 * concert's `place` repeats the name of the place entry above it, whereas the gospel night gives
 * its `venue` as text.
 */
export const choir: SampleFendle = {
  name: 'Choir',
  icon: '🎵',
  colour: 'viridian',
  holds: [
    {
      note: 'encore',
      daysAgo: 3,
      title: 'Encore',
      text: `Said on the stairs, after the rehearsal. Ask the tenors whether they really know it.`,
      recording: {
        sound: 'encore',
        speech: [
          {
            speaker: 'speaker_0',
            text: 'Which song do we keep for the encore?',
            starts: [0, 0.3, 0.64, 0.85, 1.02, 1.38, 1.52, 1.66],
            end: 2.21,
          },
          {
            speaker: 'speaker_1',
            text: 'The one about the garden. Everybody knows it, even the tenors.',
            starts: [2.41, 2.56, 2.75, 3.18, 3.34, 4.28, 4.89, 5.24, 5.63, 5.99, 6.13],
            end: 6.66,
          },
          {
            speaker: 'speaker_0',
            text: 'Then I will bring the old sheets on Thursday.',
            starts: [6.86, 7.05, 7.19, 7.4, 7.69, 7.82, 8.18, 8.6, 8.78],
            end: 9.46,
          },
        ],
      },
    },
    {
      note: 'rehearsal notes',
      daysAgo: 5,
      title: 'Rehearsal',
      text: `- Bar 32: breathe **after** the comma, all of us, even the tenors
- The soft part is not the slow part
- Altos: we carry the tune from page 4 on. Nobody will thank us

Gunilla: “Sing it as if the window were open.”`,
      files: ['rehearsal-plan.csv'],
      about: [{ kind: 'person', name: 'Gunilla' }],
    },
    {
      note: 'concert clothes',
      daysAgo: 14,
      text: `Concert: dark blue, no perfume, folder in the left hand. Arrive fed.`,
    },
    {
      note: 'song text',
      daysAgo: 50,
      title: 'Uti vår hage',
      text: `Uti vår hage där växa blå bär.
Kom, hjärtans fröjd!
Vill du mig något, så träffas vi där.

*Kom, liljor och akvileja,*
*kom, rosor och salivia,*
*kom, ljuva krusmynta,*
*kom, hjärtans fröjd!*`,
    },
    {
      kind: 'website',
      name: 'Sheets for Altos',
      daysAgo: 160,
      icon: 'icon-note',
      pageText: 'Second voices, written large, with the breaths where people really take them.',
      attributes: { url: '{site}/sheets-for-altos', siteName: 'Sheets for Altos' },
    },
    {
      kind: 'product',
      name: 'Concert folder, black',
      daysAgo: 240,
      state: 'owned',
      attributes: { brand: 'Notblad', price: { amount: 149, currency: 'SEK' } },
    },
    { task: 'Learn page 4 by heart', day: 4 },
    { event: 'Choir', day: -25, from: '18:30', to: '20:30', repeat: 'FREQ=WEEKLY' },
    {
      kind: 'place',
      name: 'Haga kyrka',
      lat: 57.6984,
      lng: 11.9599,
      formattedAddress: 'Haga Kyrkoplan 1, Göteborg',
    },
    { event: 'Concert', day: 19, from: '17:00', to: '18:30', place: 'Haga kyrka' },
    {
      event: 'Gospel night in Malmö',
      day: 26,
      from: '19:30',
      to: '21:30',
      venue: 'Palladium',
      tickets: 'https://tickets.example.org/gospel-night',
    },
  ],
}
