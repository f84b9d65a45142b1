/*
 * Holds the sample library of a second person as an array of top-level fendles, in the same shape
 * as the single fendles of the neighbouring files. Notes, tasks and events sit side by side in
 * each list and are related only through their wording and their days.
 */
import type { SampleFendle } from '../sampleTypes'

/**
 * The shift and the task about swapping it both fall on day 1, the day after the present, so the
 * two should move together. The shift ends at 23:59, which keeps it within one day. The birthday
 * has no `from` or `to`, only a day. The `- [x]` and `- [ ]` lines are Markdown check boxes inside
 * the note's text, not tasks of the library.
 */
export const eliasLibrary: SampleFendle[] = [
  {
    name: 'Night shifts',
    icon: '⭐',
    colour: 'azure',
    holds: [
      {
        note: 'swap',
        daysAgo: 1,
        text: `Swap the Thursday shift with Amir, so that I’m home for the parents’ evening.`,
      },
      { task: 'Ask Amir about Thursday', day: 1 },
      { event: 'Night shift', day: 1, from: '21:30', to: '23:59' },
    ],
  },
  {
    name: 'Umbrellas',
    icon: '💡',
    colour: 'fern',
    holds: [
      {
        note: 'umbrella',
        daysAgo: 8,
        text: `Good umbrellas have eight ribs and a wooden handle. I’ve never owned one. (Nora must not see this list.)`,
      },
    ],
  },
  {
    name: 'Birthdays',
    icon: '🎂',
    colour: 'magenta',
    description: 'Everybody’s, and who bakes.',
    holds: [
      {
        note: 'surprise',
        daysAgo: 2,
        title: 'Nora turns forty',
        text: `The choir sings on the stairs, Samira has the key, and nobody says a word to Nora. She reads this fendle no more.

- [x] Ask the choir
- [ ] Umbrella for me, telescope for her`,
      },
      { event: 'Nora’s birthday', day: 41 },
    ],
  },
]
